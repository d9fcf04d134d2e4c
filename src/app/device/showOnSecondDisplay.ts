/** Writes on the customer's display of the terminals that have one; this one has none. */
export function showOnSecondDisplay(_text: string, _alignment = 'left', _size: 'sm' | 'lg' | 'md' = 'sm'): void {}
