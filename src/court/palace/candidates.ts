import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import { holderName } from './posts';

/** Who serves the king and can get his favour. */
export interface OfficerInfo {
  officerID: number;
  name: string;
  playerUid: number;
  power: number;
  officerLevel: number;
  rt: number;
  begTime: number;
  graceDes: string;
  allGt: number;
}

export interface Order {
  byMessage: boolean;
  byRespect: boolean;
}

/** The holders of all posts but the king's, whose names have any of the searched letters. */
export function graceCandidates(searched: string, { byMessage, byRespect }: Order): OfficerInfo[] {
  const [, ...ministers] = MinisterLogic.inst.m_mapData.values();
  const entries = PalaceData.inst.GraceData.mapGraceData;
  return ministers
    .filter(({ playerUID }) => playerUID)
    .map((post): OfficerInfo => {
      const entry = entries[post.playerUID];
      return {
        officerID: post.id,
        name: holderName(post).replace(/^[^\]]*\]/, ''),
        playerUid: post.playerUID,
        power: entry?.power ?? post.playerPower,
        officerLevel: entry?.posLv ?? post.playerOfficerLevel,
        rt: entry?.rt ?? 0,
        begTime: entry?.begTime ?? 0,
        graceDes: entry?.text ?? '',
        allGt: entry?.allGt ?? 0,
      };
    })
    .filter(({ name }) => !searched || [...searched].some((letter) => name.includes(letter)))
    .sort(
      (a, b) =>
        (byMessage && b.begTime - a.begTime) ||
        (byRespect && b.rt - a.rt) ||
        a.officerID - b.officerID ||
        b.power - a.power,
    );
}
