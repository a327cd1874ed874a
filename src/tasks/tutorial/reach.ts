import { stage } from '../../engine/Stage';
import type { UiObject } from '../../engine/ui/UiObject';
import { GameUI } from '../../ui/framework/GameUI';
import { FIELD, findTarget } from './targets';

/** The target of a step, or null while the player can't tap it. */
export function findReachable(address: string): UiObject | null {
  const target = findTarget(address);
  return target && isReachable(target) ? target : null;
}

/** Whether a tap on the centre of the target reaches it. */
function isReachable(target: UiObject): boolean {
  // Objects on the field map are not enabled themselves: the map handles their taps.
  const takesTaps = target.enabled || target.name === FIELD;
  if (!target.effectivelyVisible || !takesTaps) return false;
  const { x, y } = middleOf(target);
  const isOnScreen = x >= 0 && y >= 0 && x <= stage.width && y <= stage.height;
  if (!isOnScreen) return false;
  // Objects of the same panel may cover the target, so only test whether the tap reaches this panel.
  const isPanelTouched = touchedWithoutTutorial(x, y).includes(panelOrSceneOf(target).node);
  return isPanelTouched;
}

/** Objects that a tap would reach if the tutorial's own layer were not there. */
function touchedWithoutTutorial(x: number, y: number): ReturnType<typeof stage.input.hitPath> {
  GameUI.guideLayer.touchable = false;
  const touchedObjects = stage.input.hitPath(x, y);
  GameUI.guideLayer.touchable = true;
  return touchedObjects;
}

/** The panel or scene to which an object belongs. */
function panelOrSceneOf(target: UiObject): UiObject {
  let panelOrScene = target;
  while (panelOrScene.parent && !isLayer(panelOrScene.parent)) panelOrScene = panelOrScene.parent;
  return panelOrScene;
}

/** Whether the object is a layer that contains panels or scenes. */
const isLayer = ({ name, parent }: UiObject) => parent?.name === 'GameUI' || name === 'SceneManage';

/** The centre of the target on the stage. */
export function middleOf(target: UiObject): { x: number; y: number } {
  const { x, y } = localMiddleOf(target);
  return target.localToStage(x, y);
}

/** The centre of the target in its own coordinates, which begin at its anchor. */
export function localMiddleOf(target: UiObject): { x: number; y: number } {
  const [anchorX, anchorY] = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
  return { x: target.width * (0.5 - anchorX), y: target.height * (0.5 - anchorY) };
}
