/*
 * Greets the logged user and shows a running clock beside the terminal's identity and the
 * diagnostic icons. The clock keeps the time in its own state, so a tick redraws one paragraph and
 * not the whole header.
 */
import { useEffect, useState } from 'react'
import { trustedNow } from '@/helper/Function/clock/trustedNow'
import { dateLibrary } from '@/helper/Function/dates'
import { getLoggedUser } from '@/helper/Function/loggedUser'
import { DiagnosticStatusIcons } from '@/sync/DiagnosticStatusIcons'
import { TerminalIdentity } from './TerminalIdentity'

const SECOND_MS = 1000

export function HomeHeader() {
  return (
    <header className="HomeHeader">
      <div>
        <h1>Bem vindo, {getLoggedUser()?.name}</h1>
        <Clock />
      </div>
      <div>
        <p>
          <TerminalIdentity />
        </p>
        <DiagnosticStatusIcons />
      </div>
    </header>
  )
}

function Clock() {
  const [now, setNow] = useState(trustedNow)
  useEffect(() => {
    // Each tick reads the time anew instead of adding a second, so late or skipped timers can't
    // make the clock drift.
    const timer = setInterval(() => setNow(trustedNow()), SECOND_MS)
    return () => clearInterval(timer)
  }, [])
  return <p className="clock">{dateLibrary(now).format('dddd[,] D [de] MMMM [de] YYYY, HH:mm:ss')}</p>
}
