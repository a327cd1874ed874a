import { splitPlaces } from '../../core/splitList';

/** A hero of those who defend a post. */
export interface Defender {
  heroId: number;
  lv: number;
  star: number;
  /** By which his health is known. */
  key: number;
  /** 0: as his template says. */
  heroQuality: number;
}

export interface Defence {
  heroes: Defender[];
  power: number;
}

/** "id_level_0_stars_key_quality|…|power,…"; a team that is not there keeps its place. */
export function readDefence(text: string): Defence[] {
  return splitPlaces(text).map((team) => {
    const parts = team.split('|');
    const power = Number(parts.pop());
    const heroes = parts.map((hero) => {
      const [heroId, lv, , star, key, heroQuality = 0] = hero.split('_').map(Number);
      return { heroId, lv, star, key, heroQuality };
    });
    return { heroes, power };
  });
}
