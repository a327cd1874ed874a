import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneType } from '../../core/SceneType';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import { stage } from '../../engine/Stage';
import { Tween } from '../../engine/Tween';
import { UiComponent, type UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { GameUI } from '../framework/GameUI';
import { CommonLabelControllerParam } from './CommonLabelControllerParam';
import {
  type LabelPart,
  iconWithRate,
  iconWithText,
  lines,
  positionOfPower,
  powerCounter,
  resourceGain,
} from './labelParts';

const SCENES: (SceneType | 0)[] = [SceneType.HOME, SceneType.WMAP, SceneType.RMAP, SceneType.HEGEMONY];
/** Kind of label that shows how the player's power changes. */
const POWER_LABEL = 'Com_power';
/** Kind of label with one or several lines of text, and the transition that moves all of them. */
const TEXT_LABEL = 'Com_FloatText';
const TEXT_TRANSITION = 'prop';
/** Kinds of labels with a picture and a text: a plain one, one with a multiplier, and a gain on the field map. */
const ICON_LABEL = 'com_iconlabel';
const ICON_RATE_LABEL = 'com_iconratelabel';
const RESOURCE_LABEL = 'RMapItemStr';

type MovingLabel = UiOf<'Common/label_controller'>;

/** A label on the screen. */
interface Label {
  param: CommonLabelControllerParam;
  /** Moves over the screen. Its child "loader" contains the `parts`. */
  com: MovingLabel;
  /** The pictures and lines of text. */
  parts: LabelPart[];
}

function emptyLabel(): MovingLabel {
  const com = UiPackage.createComponent('Common/label_controller')!;
  com.name = 'label_controller';
  com.touchable = false;
  return com;
}

/**
 * Moves a label down if its first lines would be above the screen. A whole set of equipment changes a dozen attributes.
 */
function moveOntoScreen(com: MovingLabel, firstLine: UiComponent | undefined): void {
  if (!firstLine) return;
  const heightAboveLabel = (firstLine.height * firstLine.scaleY) / 2 - firstLine.y;
  com.y = Math.max(com.y, heightAboveLabel);
}

/**
 * Shows short labels that float over the screen. `play` creates a label and lets it move; `remove` ends it. Power
 * counters wait in `powerQueue` and are shown one after another, all other labels at once.
 */
export class CommonLabelController {
  /** The power counter that is shown now, and behind it those that wait. */
  private static powerQueue: CommonLabelControllerParam[] = [];

  /** Shows a label at once. A power counter waits until the previous one has disappeared. */
  static addController(fields: Partial<CommonLabelControllerParam>): void {
    const param = Object.assign(new CommonLabelControllerParam(), fields);
    if (param.strConName !== POWER_LABEL) {
      CommonLabelController.play(param);
      return;
    }
    CommonLabelController.powerQueue.push(param);
    if (CommonLabelController.powerQueue.length === 1) CommonLabelController.play(param);
  }

  /** Called at each login. */
  static clearData(): void {
    CommonLabelController.clearPowerQueue();
    GameEventManager.on(GameEventType.CLEAR_POWER_QUEUE, CommonLabelController, CommonLabelController.clearPowerQueue);
  }

  /** No further power counter follows the one that is shown now. */
  private static clearPowerQueue(): void {
    CommonLabelController.powerQueue.length = 0;
  }

  /** Creates a label, and lets it move until it disappears. Battles and the login show no labels. */
  private static play(param: CommonLabelControllerParam): void {
    const isSceneWithLabels = SCENES.includes(ManageBasis.SceneManage.CurrSceneID);
    if (!isSceneWithLabels) {
      // Otherwise the next power counters would wait for ever for the end of this one.
      CommonLabelController.clearPowerQueue();
      return;
    }
    const { strConName: kind } = param;
    const com = emptyLabel();
    const { x, y } = kind === POWER_LABEL ? positionOfPower() : param;
    com.setXY(x, y);

    // Without a parent, the label is above all panels and has the scale of the whole game.
    const stageScale = stage.height / GameConfig.height;
    const [scaleX, scaleY] = param.parent ? [param.scaleX, param.scaleY] : [stageScale, stageScale];
    const content = new UiComponent();
    com.getChild('loader').component = content;
    const parts = CommonLabelController.createParts(param, com, scaleY);
    for (const { part } of parts) {
      part.setScale(scaleX, scaleY);
      content.addChild(part);
    }

    if (kind === TEXT_LABEL && !param.parent) moveOntoScreen(com, parts[0]?.part);
    (param.parent ?? GameUI.noticeLayer).addChild(com);
    const label: Label = { param, com, parts };
    const transition = kind === TEXT_LABEL ? TEXT_TRANSITION : param.strTxName;
    com.playTransition(transition, Callback.of(CommonLabelController, CommonLabelController.remove, [label]));
  }

  /** Creates the components inside a label: icons with texts, lines of text, or the counter of the player's power. */
  private static createParts(param: CommonLabelControllerParam, com: MovingLabel, scale: number): LabelPart[] {
    const { strConName: kind, mapParam, isCentred } = param;
    switch (kind) {
      case ICON_RATE_LABEL:
        return [{ part: iconWithRate(mapParam, isCentred) }];
      case ICON_LABEL:
        return [{ part: iconWithText(mapParam) }];
      case TEXT_LABEL:
        return lines(mapParam.aryItem ?? [], scale);
      case POWER_LABEL:
        return [powerCounter(param, com)];
      case RESOURCE_LABEL: {
        const part = resourceGain(mapParam.iconStr ?? '');
        return part ? [{ part }] : [];
      }
      default:
        return [];
    }
  }

  /** Called when a label has disappeared. After a power counter, the next one starts. */
  private static remove(label: Label): void {
    const { param, com, parts } = label;
    param.complete?.run();
    for (const { part, pool, tweens = [] } of parts) {
      for (const tween of tweens) Tween.clearAll(tween);
      part.removeFromParent();
      if (pool) Pool.recover(pool, part);
      else part.dispose();
    }
    com.getChild('loader').component?.dispose();
    com.dispose();

    const { powerQueue } = CommonLabelController;
    const place = powerQueue.indexOf(param);
    const wasPowerCounter = place >= 0;
    if (!wasPowerCounter) return;
    powerQueue.splice(place, 1);
    if (powerQueue.length) CommonLabelController.play(powerQueue[0]);
  }
}
