/*
 * Keeps the report's output as text, null until there is some.
 */
import { defineSlice } from '@/core/defineSlice'

export const SceneReport = defineSlice('SCENE_REPORT', { outputContent: null as string | null })
