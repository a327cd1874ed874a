import { type FunctionRow, functionRows } from '../core/functionTargets';
import { GuideMain } from '../tasks/tutorial/GuideMain';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { openPanel } from '../core/openPanel';
import { timer } from '../engine/Timers';

// What the player gets to see when a new level unlocks game features: the next ones to unlock, lessons and a window.

const LESSON_DELAY_MS = 500;
/** Value of `window` for game features that are presented in a window of their own when they are unlocked. */
const PRESENTED = 1;
/** Values of `window` for game features that are announced before they are unlocked. */
const ANNOUNCED_WINDOWS = [PRESENTED, 3];

/** Game features that will be unlocked next. Empty if this level itself unlocks a game feature or starts a lesson. */
export function nextFeaturesAfter(level: number): FunctionRow[] {
  const features = functionRows();
  const isPresentedNow = (feature: FunctionRow) =>
    feature.lv === level && (feature.window === PRESENTED || feature.guideid !== 0);
  if (features.some(isPresentedNow)) return [];
  return features
    .filter((feature) => feature.lv > level && ANNOUNCED_WINDOWS.includes(feature.window))
    .sort((a, b) => a.lv - b.lv);
}

/** Starts the tutorial lesson for a game feature that was unlocked since `lastLevel`, if there is one. */
export function startLesson(lastLevel: number): void {
  const guide = GuideMain.instance;
  const hasLesson = guide.haveNewGuide(lastLevel);
  // This panel would cover the lesson.
  if (hasLesson) ManageBasis.PanelManage.hidePanel(PanelManageIdx.MAP_CITY_HERO_SHOW);
  timer.once(LESSON_DELAY_MS, guide, guide.isHaveGuide, [lastLevel]);
}

/**
 * Presents the game features that were unlocked since `lastLevel`. After an earlier level-up, their window may be open
 * or waiting already. Then it presents the new ones, too.
 */
export function presentFeatures(lastLevel: number): void {
  const { FUNCTION_OPEN } = PanelManageIdx;
  const isOpen = ManageBasis.PanelManage.IsPanelShow(FUNCTION_OPEN, true);
  const isWaiting = ManageBasis.PanelManage.PanelConflictsArr.has(FUNCTION_OPEN);
  if (!isOpen && !isWaiting) openPanel(FUNCTION_OPEN, { lastPlayerLv: lastLevel });
}
