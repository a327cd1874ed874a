import { num } from '../../core/num';
import { TemplateReader } from '../../core/TemplateReader';
import { CityData } from '../../worldmap/CityData';
import { postsOf } from '../../worldmap/seatRules';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import { holderName } from './posts';

/** An officer whom the king can favour, that is, raise by one rank. */
export interface OfficerInfo {
  /** 0 for a minister at court, 1 for a city officer. */
  officerType: number;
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

const withoutTag = (name: string) => name.replace(/^[^\]]*\]/, '');

/** All ministers except the king, and all city officers who are players. */
function officersWithoutRecords(): Omit<OfficerInfo, 'rt' | 'begTime' | 'graceDes' | 'allGt'>[] {
  const [, ...posts] = MinisterLogic.inst.m_mapData.values();
  const ministers = posts
    .filter(({ playerUID }) => playerUID)
    .map((post) => ({
      officerType: 0,
      officerID: post.id,
      name: holderName(post),
      playerUid: post.playerUID,
      power: post.playerPower,
      officerLevel: post.playerOfficerLevel,
    }));
  const officers = CityData.inst.CitySimpleInfos.flatMap(({ cityId, units }) =>
    postsOf(TemplateReader.getTemplateById(TemplateReader.CITY, cityId)).flatMap((post, index) => {
      const seat = units[index];
      const playerUid = num(seat?.playerUid);
      if (!seat || seat.fake === 1 || MinisterLogic.inst.getMinisterDataByPlayerUID(playerUid)) return [];
      const officerLevel = Number(seat.iconStr.split(':')[3]) || 0;
      return [
        { officerType: 1, officerID: post % 100, name: withoutTag(seat.name), playerUid, power: 0, officerLevel },
      ];
    }),
  );
  return [...ministers, ...officers];
}

/** All officers together with their favours, respects and messages. */
function allOfficers(): OfficerInfo[] {
  const entries = PalaceData.inst.GraceData.mapGraceData;
  return officersWithoutRecords().map((one) => {
    const entry = entries[one.playerUid];
    return {
      ...one,
      power: entry?.power ?? one.power,
      officerLevel: entry?.posLv ?? one.officerLevel,
      rt: entry?.rt ?? 0,
      begTime: entry?.begTime ?? 0,
      graceDes: entry?.text ?? '',
      allGt: entry?.allGt ?? 0,
    };
  });
}

export const officerOf = (uid: number): OfficerInfo | undefined =>
  allOfficers().find(({ playerUid }) => playerUid === uid);

/**
 * Officers whom the king may favour: ministers, and city officers who have written to him. With `searched`, only
 * officers whose name contains at least one letter of this text.
 */
export function graceCandidates(searched: string, { byMessage, byRespect }: Order): OfficerInfo[] {
  return allOfficers()
    .filter(({ officerType, begTime }) => !officerType || begTime)
    .filter(({ name }) => !searched || [...searched].some((letter) => name.includes(letter)))
    .sort(
      (a, b) =>
        (byMessage && b.begTime - a.begTime) ||
        (byRespect && b.rt - a.rt) ||
        a.officerType - b.officerType ||
        a.officerID - b.officerID ||
        b.power - a.power,
    );
}
