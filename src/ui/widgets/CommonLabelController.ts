import { ComFunConfig } from '../../core/ComFunConfig';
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
import { CommonLabelControllerParam, type FloatLine } from './CommonLabelControllerParam';

const SCENES: (SceneType | 0)[] = [SceneType.HOME, SceneType.WMAP, SceneType.RMAP, SceneType.HEGEMONY];
const POWER_POOL = 'PoolPower';
const LINE_POOL = 'PoolFloatItem';
const RATE_COLORS: Record<number, string> = { 2: '#80e5eb', 3: '#c4b7ff', 4: '#ffa946' };
/** Page of the controller "status" by `moveType`: 0 a gain, 1 a loss, 2 an ordinary text, 3 a special text. */
const LINE_PAGES = [1, 2, 0, 3];
const LINE_GAP = 10;
const LINE_X = 50;

interface Label {
  param: CommonLabelControllerParam;
  com: UiOf<'Common/label_controller'>;
  /** Components in the label. Those with a `sign` return to the pool of that name at the end. */
  parts: { part: UiComponent; sign: string }[];
  tweens: object[];
}

/**
 * Shows short labels that float over the screen. Power counters are shown one after another, all other labels at once.
 */
export class CommonLabelController {
  private static powerQueue: CommonLabelControllerParam[] = [];

  static addController(fields: Partial<CommonLabelControllerParam>): void {
    const param = Object.assign(new CommonLabelControllerParam(), fields);
    if (param.strConName !== 'Com_power') {
      CommonLabelController.play(param);
      return;
    }
    CommonLabelController.powerQueue.push(param);
    if (CommonLabelController.powerQueue.length === 1) CommonLabelController.play(param);
  }

  static clearData(): void {
    CommonLabelController.clearPower();
    GameEventManager.on(GameEventType.CLEAR_POWER_QUEUE, CommonLabelController, CommonLabelController.clearPower);
  }

  private static clearPower(): void {
    CommonLabelController.powerQueue.length = 0;
  }

  private static play(param: CommonLabelControllerParam): void {
    if (!SCENES.includes(ManageBasis.SceneManage.CurrSceneID)) {
      CommonLabelController.clearPower();
      return;
    }
    const com = UiPackage.createComponent('Common/label_controller')!;
    com.name = 'label_controller';
    com.touchable = false;
    if (param.strConName === 'Com_power') CommonLabelController.placePower(param);
    com.setXY(param.x, param.y);
    const stageScale = stage.height / GameConfig.height;
    const [scaleX, scaleY] = param.parent ? [param.scaleX, param.scaleY] : [stageScale, stageScale];
    const label: Label = { param, com, parts: [], tweens: [] };
    const content = new UiComponent();
    com.getChild('loader').component = content;
    for (const { part, sign } of CommonLabelController.fill(label, scaleY)) {
      part.setScale(scaleX, scaleY);
      content.addChild(part);
      label.parts.push({ part, sign });
    }
    (param.parent ?? GameUI.noticeLayer).addChild(com);
    const movement = param.strConName === 'Com_FloatText' ? 'prop' : param.strTxName;
    com.playTransition(movement, Callback.of(CommonLabelController, CommonLabelController.remove, [label]));
  }

  /** Places the power counter where the front panel has its marker, otherwise at a third of the stage. */
  private static placePower(param: CommonLabelControllerParam): void {
    param.x = stage.width / 3;
    param.y = stage.height / 3;
    const panels = ManageBasis.PanelManage.getShowPanelArr();
    for (let i = panels.length - 1; i >= 0; i--) {
      const mark = panels[i].m_comBase?.findChild('point_power_onlymark' as string);
      if (!mark) continue;
      const { x, y } = mark.localToStage(0, 0);
      param.x = x;
      param.y = y;
      return;
    }
  }

  private static fill(label: Label, scale: number): Label['parts'] {
    const { strConName, mapParam } = label.param;
    switch (strConName) {
      case 'com_iconratelabel': {
        const part = UiPackage.createComponent('Common/com_iconratelabel')!;
        const rate = mapParam.rate ?? 1;
        part.getChild('lod_icon').url = mapParam.itemURL ?? '';
        part.getChild('text_num').text = mapParam.itemValue ?? '';
        const text = part.getChild('text_rate');
        text.text = rate > 1 ? `x${rate}` : '';
        if (RATE_COLORS[rate]) text.color = RATE_COLORS[rate];
        return [{ part, sign: '' }];
      }
      case 'com_iconlabel': {
        const part = UiPackage.createComponent('Common/com_iconlabel')!;
        part.getChild('icon').url = mapParam.itemURL ?? '';
        part.getChild('label').text = mapParam.itemValue ?? '';
        return [{ part, sign: '' }];
      }
      case 'Com_FloatText':
        return CommonLabelController.lines(mapParam.aryItem ?? [], scale);
      case 'Com_power':
        return [{ part: CommonLabelController.counter(label), sign: POWER_POOL }];
      case 'RMapItemStr': {
        const part = UiPackage.create('Resource', 'Com_getshow') as UiComponent | null;
        if (!part) return [];
        const [, id, count] = (mapParam.iconStr ?? '').split(':');
        part.setPivot(0.5, 0.5, true);
        part.getChild('icon').icon = ComFunConfig.getIconUrl(id);
        part.getChild('title').text = count ?? '';
        return [{ part, sign: '' }];
      }
      default:
        return [];
    }
  }

  private static lines(entries: FloatLine[], scale: number): Label['parts'] {
    const sorted = entries.slice().sort((a, b) => (a.propertyID && b.propertyID ? a.propertyID - b.propertyID : 0));
    return sorted.map((entry, index) => {
      const part = Pool.take(LINE_POOL, () => UiPackage.createComponent('Common/float_item')!);
      part.setPivot(0.5, 0.5, true);
      part.setPage('status', LINE_PAGES[entry.moveType] ?? 0);
      const title = part.getChild('title');
      title.text = entry.des;
      if (entry.fontSize) title.fontSize = entry.fontSize;
      part.setXY(LINE_X, -(sorted.length - 1 - index) * (part.height * scale + LINE_GAP));
      return { part, sign: LINE_POOL };
    });
  }

  private static counter(label: Label): UiComponent {
    const { mapParam, strConTxName } = label.param;
    const { currentNumber = 0, targetNumber = 0 } = mapParam;
    const part = Pool.take(POWER_POOL, () => UiPackage.createComponent('Common/Com_power')!);
    part.name = 'name_power';
    part.getChild('text_addpower').text = '';
    part.getChild('text_power').text = String(currentNumber);
    part.setPage('c_style', strConTxName === 'ani_style2');
    const roll = () => {
      if (label.com.isDisposed) return;
      const [difference, ...rolled] = ManageBasis.TweenEffect.playNum(currentNumber, targetNumber, part);
      // Stop this tween, because it would reset the color of the number before the label disappears.
      Tween.clearAll(difference);
      label.tweens.push(...rolled);
    };
    part.playTransition(strConTxName, Callback.of(null, roll));
    return part;
  }

  private static remove(label: Label): void {
    const { param, com, parts, tweens } = label;
    param.complete?.run();
    for (const tween of tweens) Tween.clearAll(tween);
    for (const { part, sign } of parts) {
      part.removeFromParent();
      if (sign) Pool.recover(sign, part);
      else part.dispose();
    }
    com.getChild('loader').component?.dispose();
    com.dispose();
    const place = CommonLabelController.powerQueue.indexOf(param);
    if (place < 0) return;
    CommonLabelController.powerQueue.splice(place, 1);
    if (CommonLabelController.powerQueue.length) CommonLabelController.play(CommonLabelController.powerQueue[0]);
  }
}
