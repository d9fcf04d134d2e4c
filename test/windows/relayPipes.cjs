// Runs on the Windows side: hands the shell's two pipes on to `installBrowser`, after one line with the command.
const { createReadStream, createWriteStream } = require('node:fs')
const { connect } = require('node:net')

const line = connect({ port: Number(process.argv[2]), host: '127.0.0.1', noDelay: true })
line.write(`${process.env.BROWSER_COMMAND}\n`)
line.once('data', () => {
  createReadStream('', { fd: 3 }).pipe(line)
  line.pipe(createWriteStream('', { fd: 4 }))
})
// An ordinary exit would wait for the read that is under way.
for (const end of ['close', 'error']) line.on(end, () => process.kill(process.pid))
