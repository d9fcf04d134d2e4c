const ROW_HEIGHT = 60

/** How many rows of a search's list fit into the window, at most. */
export const countRowsInView = () => Math.ceil(window.innerHeight / ROW_HEIGHT)
