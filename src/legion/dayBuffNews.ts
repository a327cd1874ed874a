import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { LegionData } from './LegionData';

const YOU = 601915;
const MEMBER = 601917;
const OTHER_LEGION = 601918;
const ATTACKERS = 601919;
const DEFENDERS = 601920;
const CALLS_RESERVES = 601932;
const RESTS = 601933;
const RESERVES = 5;
const REST = 6;

/** What the player reads when somebody uses a skill of his own in a war; the scene tells of those of legions. */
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
  if (skill.skilltype === RESERVES) return [CALLS_RESERVES, name];
  if (skill.skilltype === REST) return [RESTS, name, count, Math.ceil(percent)];
  if (skill.FactionSkill !== 1) return null;
  const tag = LegionData.getLegionSimpleInfo(factionId)?.strIconName ?? '';
  if (!city.m_nMyType) return [Number(city.m_strAtkName) === factionId ? ATTACKERS : DEFENDERS, tag, name, percent];
  if (num(playerUid) === CharData.playerUid) return [YOU, percent];
  return factionId === LegionData.inst.m_nID ? [MEMBER, name, percent] : [OTHER_LEGION, tag, name, percent];
}
