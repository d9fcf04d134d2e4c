/*
 * Registers a slice for the home scene with an empty state.
 */
import { defineSlice } from '@/core/defineSlice'

export const SceneHome = defineSlice('SCENE_HOME', {})
