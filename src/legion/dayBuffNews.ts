import { ManageBasis } from '../core/ManageBasis';
import type { TableRows } from '../core/TableRows';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import type { CityCellData } from '../worldmap/CityCellData';
import { LegionData } from './LegionData';

const YOU_TEXT = 601915;
const MEMBER_TEXT = 601917;
const OTHER_LEGION_TEXT = 601918;
const ATTACKERS_TEXT = 601919;
const DEFENDERS_TEXT = 601920;
const CALLS_RESERVES_TEXT = 601932;
const RESTS_TEXT = 601933;
/** Values of `skilltype`. */
const RESERVES_SKILL = 5;
const REST_SKILL = 6;
/** Value of `FactionSkill` for the skills that every member of a legion has. */
const OF_MEMBERS = 1;

type SkillUse = Reply<'ProtoFaction_FactionUseDayBuffReq'>;
type News = [text: TextId, ...values: (string | number)[]];

/**
 * The message when a member of a legion uses a skill in a city war. There is none for a skill of the whole legion,
 * which the battle scene shows.
 */
export function dayBuffNews(use: SkillUse): News | null {
  const { cityId, playerUid, factionId: legionUid, cBuffId, cityTech } = use;
  const city = ManageBasis.CityData.getCityInfo(cityId);
  const skill = TemplateReader.getTemplateById(TemplateReader.CBUFF, cBuffId);
  if (!city || !skill) return null;
  // `cityTech` has an entry for each legion in the war, with the names of its players by their uids.
  const userName = cityTech[legionUid]?.selfName[String(playerUid)] ?? '';
  const { percent, armies } = effectOf(skill);
  // Skills for reserves and for rests have texts of their own.
  if (skill.skilltype === RESERVES_SKILL) return [CALLS_RESERVES_TEXT, userName];
  if (skill.skilltype === REST_SKILL) return [RESTS_TEXT, userName, armies, Math.ceil(percent)];
  const canEveryMemberUseIt = skill.FactionSkill === OF_MEMBERS;
  return canEveryMemberUseIt ? memberSkillNews(use, city, userName, percent) : null;
}

/** Reads how much a skill helps how many armies: "attribute_share_armies", with the share in ten-thousandths. */
function effectOf({ prop }: TableRows['CBUFF']): { percent: number; armies: number } {
  const [, share = 0, armies = 0] = prop.split('_').map(Number);
  return { percent: share / 100, armies };
}

/** The message names the user as the receiver knows him: as himself, a fellow member, or a player of another legion. */
function memberSkillNews(
  { playerUid, factionId: legionUid }: SkillUse,
  city: CityCellData,
  userName: string,
  percent: number,
): News {
  const tag = LegionData.getLegionSimpleInfo(legionUid)?.strIconName ?? '';
  const isSpectator = !city.m_nMyType;
  if (isSpectator) {
    const isAttacker = Number(city.m_strAtkName) === legionUid;
    return [isAttacker ? ATTACKERS_TEXT : DEFENDERS_TEXT, tag, userName, percent];
  }
  if (num(playerUid) === CharData.playerUid) return [YOU_TEXT, percent];
  const isFellowMember = legionUid === LegionData.inst.m_nID;
  return isFellowMember ? [MEMBER_TEXT, userName, percent] : [OTHER_LEGION_TEXT, tag, userName, percent];
}
