import { num } from '../../core/num';
import type { GraceEntry } from '../BaseMinisterGraceData';
import { MinisterLogic } from '../MinisterLogic';
import { PalaceData } from '../PalaceData';
import { type CityHolder, cityHolders, isComputerPlayer } from './cityHolders';
import { holderName } from './posts';

enum OfficerType {
  MINISTER,
  CITY_OFFICER,
}

/** An officer whom the king can favour, that is, raise by one rank. */
export interface OfficerInfo {
  /** 0 for a minister at court, 1 for a city officer. */
  officerType: OfficerType;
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

/** An officer without his favours, respects and messages. */
type OfficerWithoutRecord = Omit<OfficerInfo, 'rt' | 'begTime' | 'graceDes' | 'allGt'>;

const withoutTag = (name: string) => name.replace(/^[^\]]*\]/, '');

/** All ministers except the king, and all city officers who are players. */
function officersWithoutRecords(): OfficerWithoutRecord[] {
  return [...ministers(), ...cityOfficers()];
}

/** The holders of all posts at court except the king. */
function ministers(): OfficerWithoutRecord[] {
  const [, ...postsBelowKing] = MinisterLogic.inst.m_mapData.values();
  return postsBelowKing
    .filter(({ playerUID }) => playerUID)
    .map((post) => ({
      officerType: OfficerType.MINISTER,
      officerID: post.id,
      name: holderName(post),
      playerUid: post.playerUID,
      power: post.playerPower,
      officerLevel: post.playerOfficerLevel,
    }));
}

/** City officers who are players, without those who also have a post at court. */
function cityOfficers(): OfficerWithoutRecord[] {
  const players = cityHolders().filter(({ holder }) => !isComputerPlayer(holder));
  return players.map(({ post, holder }) => cityOfficer(post, holder));
}

/** The holder of a post in a city. `iconStr` is his portrait, whose fourth part is his rank. */
function cityOfficer(post: number, { name, playerUid, iconStr }: CityHolder): OfficerWithoutRecord {
  // The last two digits of the post's id are its number within the city.
  const postNumber = post % 100;
  const [, , , rank] = iconStr.split(':');
  return {
    officerType: OfficerType.CITY_OFFICER,
    officerID: postNumber,
    name: withoutTag(name),
    playerUid: num(playerUid),
    // `allOfficers` adds his power.
    power: 0,
    officerLevel: Number(rank) || 0,
  };
}

/** All officers, with the king's favours to them, and their respects and messages to the king. */
function allOfficers(): OfficerInfo[] {
  const records: Record<string, Partial<GraceEntry>> = PalaceData.inst.GraceData.mapGraceData;
  return officersWithoutRecords().map((officer) => {
    const record = records[officer.playerUid] ?? {};
    const { allGt: favours, rt: respects, begTime: messageTime, text: message } = record;
    return {
      ...officer,
      power: record.power ?? officer.power,
      officerLevel: record.posLv ?? officer.officerLevel,
      allGt: favours ?? 0,
      rt: respects ?? 0,
      begTime: messageTime ?? 0,
      graceDes: message ?? '',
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
    .filter(({ officerType, begTime: messageTime }) => officerType === OfficerType.MINISTER || messageTime)
    .filter(({ name }) => !searched || [...searched].some((letter) => name.includes(letter)))
    .sort((a, b) => (byMessage && latestMessageFirst(a, b)) || (byRespect && mostRespectsFirst(a, b)) || byPost(a, b));
}

const latestMessageFirst = (a: OfficerInfo, b: OfficerInfo) => b.begTime - a.begTime;
const mostRespectsFirst = (a: OfficerInfo, b: OfficerInfo) => b.rt - a.rt;
/** Ministers stand before city officers, and higher posts before lower ones. */
const byPost = (a: OfficerInfo, b: OfficerInfo) =>
  a.officerType - b.officerType || a.officerID - b.officerID || b.power - a.power;
