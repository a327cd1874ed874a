import { hasEmblem } from '../emblems';

/** The emblem that stands for a hero, a troop or a beast, on the field as in every portrait. */
const FIGURES: Record<string, Record<string, string>> = {
  hero: {
    1001: 'spartan-helmet',
    1002: 'brutal-helm',
    1003: 'woman-elf-face',
    1004: 'samurai-helmet',
    1005: 'centurion-helmet',
    1006: 'monk-face',
    1007: 'warlord-helmet',
    1008: 'gauls-helm',
    1009: 'cowled',
    1012: 'cavalry',
    1016: 'turban',
    1017: 'crested-helmet',
    1018: 'cloaked-figure-on-horseback',
    1023: 'viking-helmet',
    1028: 'queen-crown',
    2001: 'horned-helm',
    3005: 'tribal-mask',
    3019: 'cavalry',
  },
  army: {
    101: 'swordman',
    102: 'pikeman',
    103: 'bowman',
    104: 'hooded-figure',
    105: 'mounted-knight',
    109: 'swordwoman',
  },
  horse: { 11: 'sea-dragon', 12: 'tortoise' },
};

/** For those that nobody has chosen an emblem for: one by their number, always the same. */
const OTHERS: Record<string, string[]> = {
  hero: [
    'visored-helm',
    'viking-head',
    'light-helm',
    'heavy-helm',
    'dwarf-king',
    'black-knight-helm',
    'wizard-face',
    'ninja-head',
    'old-king',
    'samurai-helmet',
  ],
  army: ['swordman', 'pikeman', 'bowman', 'hooded-figure', 'mounted-knight', 'swordwoman'],
  horse: ['spiked-dragon-head', 'eagle-head', 'sea-turtle', 'horse-head'],
};

export function figureEmblem(kind: string, id: number | string): string {
  const chosen = FIGURES[kind]?.[id];
  if (chosen && hasEmblem(chosen)) return chosen;
  const others = OTHERS[kind] ?? OTHERS.hero;
  return others[Number(id) % others.length] ?? others[0];
}
