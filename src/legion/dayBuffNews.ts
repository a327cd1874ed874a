import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { LegionData } from './LegionData';

const YOU_TEXT = 601915;
const MEMBER_TEXT = 601917;
const OTHER_LEGION_TEXT = 601918;
const ATTACKERS_TEXT = 601919;
const DEFENDERS_TEXT = 601920;
const CALLS_RESERVES_TEXT = 601932;
const RESTS_TEXT = 601933;
const RESERVES_SKILL = 5;
const REST_SKILL = 6;

/**
 * The message when a player uses a skill of his own in a war. Skills of legions are shown in the battle scene instead.
 */
export function dayBuffNews({
  cityId,
  playerUid,
  factionId,
  cBuffId,
  cityTech,
}: Reply<'ProtoFaction_FactionUseDayBuffReq'>): [text: TextId, ...values: (string | number)[]] | null {
  const city = ManageBasis.CityData.getCityInfo(cityId);
  const skill = TemplateReader.getTemplateById(TemplateReader.CBUFF, cBuffId);
  if (!city || !skill) return null;
  const name = cityTech[factionId]?.selfName[String(playerUid)] ?? '';
  const [, share = 0, count = 0] = skill.prop.split('_').map(Number);
  const percent = share / 100;
  if (skill.skilltype === RESERVES_SKILL) return [CALLS_RESERVES_TEXT, name];
  if (skill.skilltype === REST_SKILL) return [RESTS_TEXT, name, count, Math.ceil(percent)];
  if (skill.FactionSkill !== 1) return null;
  const tag = LegionData.getLegionSimpleInfo(factionId)?.strIconName ?? '';
  if (!city.m_nMyType)
    return [Number(city.m_strAtkName) === factionId ? ATTACKERS_TEXT : DEFENDERS_TEXT, tag, name, percent];
  if (num(playerUid) === CharData.playerUid) return [YOU_TEXT, percent];
  return factionId === LegionData.inst.m_nID ? [MEMBER_TEXT, name, percent] : [OTHER_LEGION_TEXT, tag, name, percent];
}
