/** Everybody has these two anyway. */
const DEFAULT_SYSTEM_CHARACTER_NAMES = ['小栗', '朵朵'];

export const isNotDefaultSystemCharacter = ({ name }: { name: string }): boolean =>
  !DEFAULT_SYSTEM_CHARACTER_NAMES.includes(name.trim());
