import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import { CharData } from '../../player/CharData';
import { ArenaData } from './ArenaData';
import { mayRise, stageLevel } from './arenaRules';

const NEEDS_LEVEL_TEXT = 702272;
const RISE_FIRST_TEXT = 702273;
const NAME_TEXTS = [702267, 702268, 702269, 702270] as const;

/** Name and picture of an arena stage (league); stages count from 1. */
export const stageName = (stage: number): string => TemplateReader.getLanguageById(NAME_TEXTS[stage - 1]);
export const stagePicture = (stage: number): string => `${ResConfig.UI_ARENAGRADE}${stage}.png`;

// Promotion to a higher stage: the player needs a good enough place in his stage, and a certain level.

/** The place that a player needs in his stage to enter the next one. */
export const risePlace = (): number => numberSetting(Setting.RISE_PLACE);

/** Player level that he needs to enter a stage. */
export const riseLevel = (stage: number): number =>
  stageLevel(TemplateReader.getGameConfig(Setting.RISE_LEVELS), stage);

/** Whether the player can enter a stage now: the one after his own, with a good enough place and level. */
export function mayRiseTo(stage: number): boolean {
  const { stage: ownStage, BestRank: best } = ArenaData;
  const climber = { stage: ownStage, best, level: CharData.lv };
  return mayRise(climber, stage, TemplateReader.getGameConfig(Setting.RISE_LEVELS), risePlace());
}

/** Stages above the player's own say what he needs for them. They are locked until he may move up. */
export function drawLock(button: UiButton<'Arena/grade'>, stage: number): void {
  const isHigher = stage > ArenaData.stage;
  const isLocked = isHigher && !mayRiseTo(stage);
  button.setPage('c_lock', isLocked);
  if (isHigher) button.getChild('text_lv').text = conditionText(stage);
}

/** What the player still needs to enter a higher stage (league): a higher level, or the stage before it. */
function conditionText(stage: number): string {
  const level = riseLevel(stage);
  const needsLevel = level > CharData.lv;
  return needsLevel
    ? TemplateReader.getLanguageById2(NEEDS_LEVEL_TEXT, level)
    : TemplateReader.getLanguageById2(RISE_FIRST_TEXT, stageName(stage - 1));
}
