import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { InstanceGWLRLogic } from './InstanceGWLRLogic';

const LAST_LEVEL = 10;

enum BadgeState {
  LOCKED,
  CURRENT,
  PASSED,
}

/**
 * Draws the badge that the hunter gets for a stage of the monster hunt, with the attribute that it raises. A passed
 * stage shows its last level, a locked one its first.
 */
export function ShowBadge(index: number, item: UiOf<'FuBen/hunt_badge'>): void {
  const { level: hunterLevel, playerHunter } = InstanceGWLRLogic.inst;
  const badgeStage = index + 1;
  const state = badgeState(badgeStage);
  // The level that the badge shows, such as 203 for level 3 of stage 2.
  const levelInStage = state === BadgeState.PASSED ? LAST_LEVEL : 1;
  const level = state === BadgeState.CURRENT ? hunterLevel : 100 * badgeStage + levelInStage;
  const levelRow = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, level);
  const { name = '', prop_show: attribute = '' } = levelRow ?? {};
  item.setPage('c_row', index % 2);
  item.setPage('c_rank', index);
  item.setPage('c_active', state);
  item.getChild('title').text = state === BadgeState.LOCKED ? withoutLevel(name) : name;
  showAttribute(item, attribute);

  if (state !== BadgeState.CURRENT) return;
  const nextLevel = level + 1;
  const neededExperience = TemplateReader.getTemplateById(TemplateReader.FBHUNTER, nextLevel)?.exp ?? 0;
  const experience = playerHunter?.hunterExp ?? 0;
  item.getChild('bar_exp').max = neededExperience;
  item.getChild('bar_exp').value = experience;
  item.getChild('text_exp').text = `${experience}/${neededExperience}`;
}

function badgeState(badgeStage: number): BadgeState {
  const [hunterStage, hunterLevel] = InstanceGWLRLogic.inst.getStageAndLevel();
  if (badgeStage > hunterStage) return BadgeState.LOCKED;
  const isPassed = badgeStage < hunterStage || hunterLevel === LAST_LEVEL;
  return isPassed ? BadgeState.PASSED : BadgeState.CURRENT;
}

/** The name of a badge, such as "Tracker", from that of one of its levels, such as "Tracker Lv. 3". */
const withoutLevel = (name: string): string => name.split('Lv')[0].trim();

/** Shows the attribute that a badge raises, such as "atk_60_0", with its picture. */
function showAttribute(badge: UiOf<'FuBen/hunt_badge'>, attribute: string): void {
  const nameAndValue = ComFunConfig.StringToPropStr(attribute).slice(0, 2);
  const label = badge.getChild('com_prop');
  label.title = nameAndValue.join(' ');
  label.icon = ResConfig.getPropIcon(attribute.split('_')[0]);
}
