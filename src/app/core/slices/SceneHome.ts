import { defineSlice } from '../defineSlice'

export const SceneHome = defineSlice('SCENE_HOME', {})
