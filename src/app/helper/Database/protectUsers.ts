import type Dexie from 'dexie'
import { isProtected, protectText } from '@/helper/Function/protectText'
import { USER_SECRETS, type UserRecord } from '@/type/database'

/**
 * The digests of passwords and badges lie encrypted in the table of users: four digits are found from a digest at once.
 * They stay so in every record that is read; `revealText` opens one.
 */
export function protectUsers(database: Dexie): void {
  database.use({
    stack: 'dbcore',
    name: 'protectUsers',
    create: core => ({
      ...core,
      table: name => {
        const table = core.table(name)
        if (name !== 'user') return table
        return {
          ...table,
          mutate: request => {
            const isWritten = request.type === 'add' || request.type === 'put'
            return table.mutate(isWritten ? { ...request, values: request.values.map(protectUser) } : request)
          },
        }
      },
    }),
  })
}

function protectUser(user: UserRecord): UserRecord {
  const stored = { ...user }
  for (const field of USER_SECRETS) {
    const secret = stored[field]
    if (secret && !isProtected(secret)) stored[field] = protectText(secret)
  }
  return stored
}
