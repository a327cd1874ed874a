import { num } from '../../core/num';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import type { Reply } from '../../proto/Proto';
import { levelsOf } from './duelRules';

/** Duel of one of the player's heroes, with an opponent for each level. */
export interface Duel {
  heroId: number;
  /** 1 if the hero has won today. After a defeat, he can try again. */
  state: number;
  /** Ids of the next level and of the last one won. They are equal if no further level is unlocked. */
  maxLevel: number;
  hadLevel: number;
  /** Opponents by level id, as "hero id_power". */
  data: Record<string, string>;
}

/** The table row with the levels in which a hero can fight duels. */
export const ladderOf = (heroId: number) => TemplateReader.getTemplateById(TemplateReader.FB_DIANFENG, heroId);

/** Ids of these levels in their order, such as 21 to 27. */
export const levelIdsOf = (heroId: number): number[] => splitList(ladderOf(heroId)?.InstStr).map(Number);

/**
 * Reads today's duels. The server sends how many levels each hero has won; his next level follows from the table.
 */
export const readDuels = (infos: Reply<'ProtoDianFeng_DianFengGetInfoReq'>['infos']): Duel[] =>
  infos.flatMap(({ heroDefId: heroId, state, checkPoint: levelsWon, data }) => {
    const ladder = ladderOf(heroId);
    if (!ladder) return [];
    const { next, had } = levelsOf(ladder, levelsWon, CharData.lv);
    return [{ heroId, state, maxLevel: next, hadLevel: had, data }];
  });

/** The opponent of a duel in one of its levels. */
export function opponentOf({ data }: Pick<Duel, 'data'>, level: number): { heroId: number; power: number } {
  const [heroId = 0, power = 0] = (data[level] ?? '').split('_').map(Number);
  return { heroId, power };
}

/** A player in the ranking by the stars won this week. */
export interface Ranked {
  playuid: number;
  nameString: string;
  starNum: number;
  playerhead: string;
  factionID: number;
}

export const readRanking = (infos: Reply<'ProtoDianFeng_DianFengRankInfoReq'>['infos']): Ranked[] =>
  infos.map(({ playerUid, playerName, starNum, photo, factionUid }) => ({
    playuid: num(playerUid),
    nameString: playerName,
    starNum,
    playerhead: photo,
    factionID: factionUid,
  }));
