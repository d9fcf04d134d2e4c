import { Answer, type Paths, Refusal } from '../answer'

export const settings: Paths = {
  'GET /settings': (state, { iddevice, headers }) => {
    const { settings, etag } = state.settings.of(iddevice)
    if (headers['if-none-match'] === etag) return new Answer(304, { ETag: etag })
    return new Answer(200, { ETag: etag }, { settings })
  },

  'POST /device/settings': (state, { iddevice, fields }) => {
    if (typeof fields.settings !== 'string') throw new Refusal(422, 'Configurações não informadas.')
    state.settings.upload(iddevice, JSON.parse(fields.settings))
    return {}
  },
}
