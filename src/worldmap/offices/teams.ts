import { splitList, splitPlaces } from '../../core/splitList';

/** A hero in a team that defends an office. */
export interface Defender {
  heroId: number;
  lv: number;
  star: number;
  /** Key of the hero in `heroHpStr`, which holds his health. */
  key: number;
  /** 0: the quality is that of the hero's table row. */
  heroQuality: number;
}

export interface Defence {
  heroes: Defender[];
  power: number;
}

/** Reads the teams that defend an office: "hero|hero|power,hero|power". An empty team keeps its index. */
export function readDefence(text: string): Defence[] {
  return splitPlaces(text).map((team) => {
    const heroes = team.split('|');
    const power = Number(heroes.pop());
    return { heroes: heroes.map(readDefender), power };
  });
}

/** Reads a hero: "id_level_0_stars_key_quality". The quality can be missing. */
function readDefender(hero: string): Defender {
  const [heroId, lv, , star, key, heroQuality = 0] = hero.split('_').map(Number);
  return { heroId, lv, star, key, heroQuality };
}

/** Health by hero, from "key_health,…"; 0 means that the hero has fallen. */
export const heroHpStrToInfo = (text: string): Map<number, number> =>
  new Map(splitList(text).map((entry) => entry.split('_').map(Number) as [number, number]));
