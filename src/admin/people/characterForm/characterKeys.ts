/** One character can stand behind an agent, a template and a legacy record: a change to one makes all stale. */
export const ADMIN_CHARACTER_KEYS = [
  ['admin', 'character-agents'],
  ['admin', 'templates'],
  ['admin', 'characters'],
];
