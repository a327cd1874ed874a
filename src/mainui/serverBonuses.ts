import { ActivityLogic } from '../activity/ActivityLogic';
import { dayBuff } from '../activity/preheatRules';
import { ComFunConfig } from '../core/ComFunConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { dayOfRun } from '../core/day';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';

// Bonuses for all players of the server, which the main interface shows beside the player's head. A setting lists them:
// "Server Lv.{s1},World Lv.{s1},cross_0_83". The last entry is for a season (a period in which four servers play
// against each other), with the plan of the activity that gives its bonus, 83.

const BONUSES_SETTING = 915049;
const SEASON_TEXT = 912076;

const bonuses = (): string[] => splitList(TemplateReader.getGameConfig(BONUSES_SETTING));

export const activeBonusCount = (): number => bonuses().filter(isBonusActive).length;

/** Title of a bonus by its place in the setting, such as "Server Lv.12". */
export function bonusTitle(index: number): string {
  const entry = bonuses()[index];
  const { severLv, worldLv } = CharData;
  const level = [severLv, worldLv][index] ?? 0;
  return isSeasonBonus(entry) ? seasonBonus(seasonPlan(entry)) : ComFunConfig.formate2(entry, [level]);
}

const isSeasonBonus = (entry: string) => entry.startsWith('cross_');
/** Plan of the activity in an entry "cross_0_plan". */
const seasonPlan = (entry: string) => Number(entry.split('_')[2]);

/**
 * Whether the bonus is active. The bonus of a season is active during a season (a period in which four servers play
 * against each other) and while its activity is running.
 */
function isBonusActive(entry: string): boolean {
  if (!isSeasonBonus(entry)) return true;
  const plan = seasonPlan(entry);
  const { inst } = CrossServerLogic;
  const isSeason = inst.isCrossService() && inst.getSeason() !== 0;
  return !!plan && (isSeason || !!ActivityLogic.inst.getDataByPlanID(plan));
}

/** Title of the bonus that the season gives today. */
function seasonBonus(plan: number): string {
  const activity = ActivityLogic.inst.getDataByPlanID(plan);
  const day = activity ? dayOfRun(activity.startTime, CharData.time) - 1 : -1;
  const bonus = dayBuff(TemplateReader.getGameConfig(Setting.BONUS_OF_DAY), day);
  return (
    TemplateReader.getTemplateById(TemplateReader.HBUFF, bonus)?.title || TemplateReader.getLanguageById(SEASON_TEXT)
  );
}
