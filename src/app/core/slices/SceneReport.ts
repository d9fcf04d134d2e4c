import { defineSlice } from '../defineSlice'

export const SceneReport = defineSlice('SCENE_REPORT', { outputContent: null as unknown })
