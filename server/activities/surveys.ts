import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { isRunning, runningActivities } from './schedule';
import { need, refuse } from '../core/Refusal';
import { onSign } from '../player/signs';
import { setting } from '../core/tables';

// Rewards for answering surveys. `signs` stores which surveys the player has answered.

/** Reads which survey a player has answered. The value comes from the client as JSON. */
function surveyOf(value: string): { season?: number; actId?: number } {
  try {
    return JSON.parse(value) ?? {};
  } catch {
    refuse();
  }
}

onSign('diaocha', (value, context, signs) => {
  const { season, actId } = surveyOf(value);
  const surveys = runningActivities(context, ({ panelid }) => panelid === PanelManageIdx.ACTIVITY_DIAOCHA);
  const run = surveys.find(({ activityId, plan }) => activityId === actId && plan.id === season);
  need(run && isRunning(run, context.now), Text.IS_OVER);
  need(!signs[`diaocha${season}`], Text.CLAIMED);
  signs[`diaocha${season}`] = String(Math.floor(context.now));
  return setting(Setting.SURVEY_REWARD);
});
