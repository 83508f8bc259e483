/** One character can stand behind all of these records: a change to one makes all stale. */
export const ADMIN_CHARACTER_KEYS = [
  ['admin', 'character-agents'],
  ['admin', 'templates'],
  ['admin', 'characters'],
  ['admin', 'classifications'],
  ['admin', 'users', 'detail'],
];
