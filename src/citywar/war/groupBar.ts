import { Text } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { CityData } from '../../worldmap/CityData';
import { CityWarGroupData } from './CityWarGroupData';
import { CityWarLogic } from '../CityWarLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { LegionData } from '../../legion/LegionData';
import { Party, fatigueOf, killsBeforeFatigue } from './lineRules';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';

// The health bar above a group on the battlefield of a city, with the group's name, the office of its player, his avatar
// frame, his legion, the fatigue of the group and its attack bonus

type GroupBar = UiOf<'CityWar/com_soldiersUI'>;

const LEGION_FLAG_TEXT = 501114;
const KILLS_LEFT_TEXT = 501144;
const FATIGUE_TEXT = 501115;
const NPC_NAME_TEXT = 601921;
/** Value of `CharData.HideHeadFrame` if the player does not want to see the avatar frames of others. */
const HIDES_FRAMES = '1';
const STROKE = '#0b0f15';
/**
 * Colours for the names of the garrison's groups, by the player's level divided by the city's level. The first row
 * whose `below` is greater applies.
 */
const BY_STRENGTH = [
  { below: 0.9, stroke: '#6D0707', color: '#F4533E' },
  { below: 1.1 + 1e-9, stroke: '#07406C', color: '#00CCFF' },
  { below: Infinity, stroke: '#333333', color: '#FFF7E7' },
];

/** Draws what does not change while the group is in the war. `updateGroupBar` draws the rest. */
export function drawGroupBar(bar: GroupBar, group: CityWarGroupData): void {
  // NPC groups have the level of their city below the portrait, where players have the tag of their legion. The colour of a
  // garrison's name shows how strong the group is compared with the player.
  const { citylevel, name } = group;
  const isNpcGroup = !group.type;
  const label = isNpcGroup ? TemplateReader.getLanguageById2(NPC_NAME_TEXT, citylevel, name) : name;
  const isGarrison = isNpcGroup && group.party === Party.DEFENCE;
  const { color, stroke } = BY_STRENGTH.find(({ below }) => CharData.lv / citylevel < below)!;
  const nameText = bar.getChild('text_name');
  nameText.text = isGarrison ? ComFunConfig.frameColor(label, color) : label;
  nameText.strokeColor = isGarrison ? stroke : STROKE;
  bar.getChild('text_level').text = isNpcGroup ? String(citylevel) : '';

  // The official post that the group's player holds in a city, with the icon of his rank.
  const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, group.cityofficerlv);
  const post =
    rank && (CityData.inst.getOfficerInfo(group.playerid)?.name ?? TemplateReader.getLanguageById(Text.OFFICER));
  bar.getChild('lod_icon').url = rank ? ResConfig.getIconPrestige(rank.image) : '';
  bar.getChild('text_cityofficer').text = post ?? '';
  // On the battlefield, a crown is enough to recognise an officer.
  bar.getChild('img_officer').visible = !!rank;

  const frame = bar.getChild('com_frame');
  frame.visible = group.self || CharData.HideHeadFrame !== HIDES_FRAMES;
  if (frame.visible) PlayerHeadFrameLogic.updateFrameUI(frame, group.headFrame);
  // Shows the badges of the player's VIP membership on the publishing platform.
  ComFunConfig.updateBlueVipObj(bar, group.nKXBlueStr, true);
}

/** Draws the parts that fatigue and skills of the legion change. */
export function updateGroupBar(bar: GroupBar, group: CityWarGroupData): void {
  const legion = group.legionId ? LegionData.getLegionSimpleInfo(group.legionId) : undefined;
  bar.getChild('text_legion').text = legion
    ? TemplateReader.getLanguageById2(LEGION_FLAG_TEXT, legion.strIconName)
    : '';
  // Without a tag or a level below it, the portrait is in the middle of its frame.
  const isPlayersGroup = !!group.type;
  bar.setPage('c_head', isPlayersGroup && !legion);
  bar.getChild('text_state').text = fatigueText(group);
  bar.getChild('text_skill').text = hasAttackBonus(group)
    ? TemplateReader.getLanguageById2(Text.ATTACK_BONUS, group.prop.atk.percentageValue / 100)
    : '';
  // The amount is the same for the whole legion, and shown beside its name. Here an arrow is enough.
  bar.getChild('img_bonus').visible = hasAttackBonus(group);
  bar.getChild('lod_head').url = ResConfig.getHeroHeadUrl(group.icon);
}

/** Whether skills of its legion strengthen the attack of a group. */
export const hasAttackBonus = ({ prop: { atk: bonus } }: CityWarGroupData): boolean =>
  !!bonus && (bonus.percentageValue !== 0 || bonus.fixedValue !== 0);

/** How many victories the group has left before it tires, or how tired it is already. */
function fatigueText({ kills, cz: fatigueCode }: CityWarGroupData): string {
  const killsLeft = killsBeforeFatigue(fatigueCode) - kills;
  if (killsLeft > 0) return TemplateReader.getLanguageById2(KILLS_LEFT_TEXT, killsLeft);
  if (!fatigueOf(fatigueCode)) return '';
  return TemplateReader.getLanguageById2(FATIGUE_TEXT, CityWarLogic.getWeakByKills(kills, fatigueCode));
}
