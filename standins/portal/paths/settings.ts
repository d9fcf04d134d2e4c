import { Answer, type Paths, Refusal } from '../answer'
import { nextNumber } from '../fiscal/nextNumber'

export const settings: Paths = {
  'GET /settings': (state, { iddevice, headers }) => {
    const { settings, etag } = state.settings.of(iddevice)
    if (headers['if-none-match'] === etag) return new Answer(304, { ETag: etag })
    const { fiscal = {} } = settings
    // The numbers rise with every sale; they don't make the settings new.
    for (const model of ['55', '65']) {
      const configured = fiscal[`nextDocumentNumber${model}`]
      const series = fiscal[`documentSeries${model}`]
      if (configured && series)
        fiscal[`nextDocumentNumber${model}`] = nextNumber(state, model, Number(series), configured)
    }
    return new Answer(200, { ETag: etag }, { settings })
  },

  'POST /device/settings': (state, { iddevice, fields }) => {
    if (typeof fields.settings !== 'string') throw new Refusal(422, 'Configurações não informadas.')
    state.settings.upload(iddevice, JSON.parse(fields.settings))
    return {}
  },

  'GET /screensaver/image': (state, { fields }) => {
    const image = state.tables.get('screensaverimage', fields.idstorescreensaverimage)
    if (!image) throw new Refusal(404, 'Imagem não encontrada.')
    return { image: { content: image.content, mime: image.mime } }
  },
}
