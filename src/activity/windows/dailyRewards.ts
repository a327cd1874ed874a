import { attributeValue, parseAttributes, propName } from '../../core/attr';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityRow } from '../activityRows';
import { dayBuff } from '../preheatRules';
import type { RowState } from '../rowStates';
import { drawStateButton, type WayOn } from '../stateButton';

// The daily rewards in the window `ActivityCrossServerTask`.

const FROM_VIP_TEXT = 108586;

interface Day {
  isOver: boolean;
  /** Where the button of a reward leads before the reward can be claimed. */
  wayOn(row: ActivityRow): WayOn;
  claim(rewardId: number): void;
}

/** Draws the free reward of a day, the reward for VIPs, and the bonus that all players have on this day. */
export function drawDailyRewards(
  area: UiOf<'ActivityCross/CrossPreheat.com_rewards'>,
  [freeReward, vipReward]: readonly RowState[],
  dayNumber: number,
  day: Day,
): void {
  area.setPage('c_state', day.isOver);
  const bonusId = dayBuff(TemplateReader.getGameConfig(Setting.BONUS_OF_DAY), dayNumber);
  area.getChild('text_hbuff').text = getBuffData(bonusId);
  onDayBuffShow(area.getChild('com_rewards_free'), freeReward, day);
  onDayBuffShow(area.getChild('com_rewards_vip'), vipReward, day);
}

/** Describes the attributes that a bonus improves. */
function getBuffData(id: number): string {
  const buff = TemplateReader.getTemplateById(TemplateReader.HBUFF, id);
  return Object.entries(parseAttributes(buff?.props ?? ''))
    .map(([key, attribute]) => propName(key, attribute.type) + attributeValue(attribute))
    .join('');
}

/** Draws one of the daily rewards (despite its name, not the bonus). Some days have no reward for VIPs. */
function onDayBuffShow(card: UiOf<'ActivityCross/daily_reward'>, reward: RowState | undefined, day: Day): void {
  card.visible = !!reward;
  if (!reward) return;
  const { id, row, status } = reward;
  const vipLevel = Number(row.vip || 0);
  card.setPage('c_state', status);
  card.getChild('title').text = String(row.desc);
  card.getChild('text_tips').text = vipLevel ? TemplateReader.getLanguageById2(FROM_VIP_TEXT, vipLevel) : '';
  // The card has room for one item.
  const [firstItem] = String(row.rewards).split(',');
  fillRewards(card.getChild('lst_rewards'), firstItem);
  drawStateButton(card.getChild('btn_add'), status, day.wayOn(row), () => day.claim(id));
}
