import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SysGameConfig as S } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { ManorLogic } from '../ManorLogic';

const PROGRESS_TEXT = 702226;
const TOP_TEXT = 702227;
const COUNT_UP_MS = 300;

/** The button in the main interface that shows the prosperity of the city and opens its window. */
export class ProsperityButton {
  /** The displayed points of prosperity, which count up to the player's points. */
  private readonly counter = { points: 0 };

  constructor(private readonly view: UiOf<'MainInterface/MainInterface_Queue'>) {
    view.getChild('btn_boom').onClick(this, () => openPanel(P.HOME_BOOM, {}, thenGuideDone()));
  }

  /**
   * Shows the player's points since his present level of prosperity, and how many the next level needs. With
   * `previousPoints`, counts up from there.
   */
  show(previousPoints?: number): void {
    this.showState();
    const level = ManageBasis.CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_LV);
    const pointsFor = (id: number) => TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, id)?.needboom;
    const pointsOfLevel = pointsFor(level);
    const pointsOfNext = pointsFor(level + 1);
    Tween.clearAll(this.counter);
    const isTopLevel = pointsOfNext === undefined;
    if (isTopLevel) this.view.getChild('btn_boom').title = TemplateReader.getLanguageById(TOP_TEXT);
    // Level 0, before the player's data has arrived, has no points.
    else if (pointsOfLevel !== undefined) this.countUpPoints(pointsOfLevel, pointsOfNext, previousPoints);
  }

  /** Shows the button from a certain player level on, with a red mark if prosperity or territory can be raised. */
  private showState(): void {
    const isHidden = !FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BOOM_BUTTON);
    this.view.setPage('c_lv', isHidden);
    const canRaiseLevel = ManorLogic.isHomeBoomRedDot() || ManorLogic.isShowTerritoryRedDot();
    this.view.getChild('btn_boom').setPage('c_state', canRaiseLevel);
  }

  /** Shows the progress from one level of prosperity to the next, such as "20/90". */
  private countUpPoints(pointsOfLevel: number, pointsOfNext: number, previousPoints?: number): void {
    const points = ManageBasis.CharData.getBaseAttr(S.PLAYER_ATTR_HOME_BOOM_EXP);
    const show = () => {
      const gained = Math.floor(this.counter.points) - pointsOfLevel;
      const needed = pointsOfNext - pointsOfLevel;
      this.view.getChild('btn_boom').title = TemplateReader.getLanguageById2(PROGRESS_TEXT, gained, needed);
    };
    const isGain = typeof previousPoints === 'number' && previousPoints < points;
    this.counter.points = isGain ? previousPoints : points;
    show();
    if (isGain) Tween.to(this.counter, { points }, COUNT_UP_MS).onUpdate = show;
  }
}
