import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { showRewards } from '../../ui/widgets/showRewards';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { lightRun } from './wheelRules';
import { BOXES, type Box, boxesByLevel, levelOfBox, updateBoxRader } from './wheelBoxes';

const MS_BEFORE_REWARD = 500;
/** The first box is at the top of the wheel. */
const DEGREES_PER_BOX = 360 / BOXES.length;
const { ProtoFaction_FactionTurntableAwardsReq: DRAW } = Proto.API;

type Draw = Reply<'ProtoFaction_FactionTurntableAwardsReq'>;

/**
 * The wheel of fortune with five reward boxes. The legion as a whole can win each box only a limited number of times.
 *
 * `draw` pays. The reply calls `showDraw`, which lets the hand and a light run to the box that was won (`onSingleRecruit`). At its
 * end, `showWon` shows the reward and updates the boxes.
 */
export class LegionCityWar_ZP extends Page<'Legion/com_tab3'> {
  /** What the player wins with the current spin; null when the wheel is not turning. */
  private drawResult: Draw | null = null;
  /** Whether a draw is paid and its reward is not shown yet. */
  private isDrawing = false;
  /** Numbers of the boxes that could still be won when the wheel began to turn. */
  private availableBoxes: number[] = [];
  /** Box at which the light has stopped. The next run begins there. */
  private lastBox = 1;

  constructor() {
    super('Legion/com_tab3');
    const { view } = this;
    view.getChild('lod_bg').url = 'res/bg/faction/bg_tab3.png';
    view.getChild('btn_one').onClick(this, this.draw, [1]);
    view.getChild('btn_ten').onClick(this, this.draw, [10]);
    for (const box of BOXES)
      view.getChild(`btn_box${box}`).onClick(this, () => {
        // Shows what the box contains at the highest legion level.
        if (!this.isDrawing) openPanel(P.COMMON_BOX_VIEWINFOPOPUP, { boxID: boxesByLevel().at(-1)!.ids[box - 1] });
      });
  }

  /** Requests how many boxes of each kind can still be won from the wheel. They are shown when the reply arrives. */
  override onDisplay(): boolean {
    super.onDisplay();
    LegionLogic.sendGetCityWarZPInfo();
    this.stopWheel();
    GameEventManager.on(E.LEGION_ZP_UPDATE, this, this.updateUI);
    GameEventManager.onMsg(DRAW, this, this.showDraw);
    GameEventManager.on(E.REQUEST_FAILED, this, (code: number) => {
      if (code === DRAW) this.stopWheel();
    });
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateUI();
  }

  protected override onNewDay(): void {
    LegionLogic.sendGetCityWarZPInfo();
  }

  /** Shows what is left of each box, and the prices. While the wheel turns, all stays as it was. */
  private updateUI(): void {
    const boxesLeft = LegionData.inst.m_mapLegionBoxLeftNum;
    if (!boxesLeft || this.isDrawing) return;
    this.availableBoxes = BOXES.filter(
      (box) => (boxesLeft[box] ?? 0) > 0 && levelOfBox(box) <= LegionData.inst.m_nLevel,
    );
    for (const box of BOXES) updateBoxRader(this.view.getChild(`btn_box${box}`), box, boxesLeft[box] ?? 0);
    this.showPrice(1, 'com_one', 'btn_one');
    this.showPrice(10, 'com_ten', 'btn_ten');
  }

  /** Shows the price of one or ten draws, in red if the player has too little, and highlights a button that he can use. */
  private showPrice(draws: 1 | 10, priceName: 'com_one' | 'com_ten', buttonName: 'btn_one' | 'btn_ten'): void {
    const { itemID, demandNum: price } = costOf(draws);
    const label = this.view.getChild(priceName);
    label.getChild('icon').url = ResConfig.getUItemIconUrl(itemID);
    label.getChild('title').text = String(price);
    const isTooExpensive = price > CharData.getResValue(itemID);
    label.setPage('c_color', isTooExpensive);
    this.view.getChild(buttonName).setPage('c_ani', LegionData.isZhuanpanShowRedDot(draws));
  }

  /** Pays for 1 or 10 draws. The wheel turns when the server has said what the player wins. */
  private draw(draws: 1 | 10): void {
    if (this.isDrawing) return;
    const cost = costOf(draws);
    if (CharData.getResValue(cost.itemID) < cost.demandNum) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, cost);
      return;
    }
    this.isDrawing = LegionLogic.sendGetCityWarZPGetReward(draws);
  }

  /** Turns the wheel to the box that was won, after ten draws to the last one. With one box left there is no choice. */
  private showDraw(reply: Draw): void {
    this.drawResult = reply;
    // If the connection was lost before this reply, `isDrawing` was reset: set it again.
    this.isDrawing = true;
    const wonBox = reply.num;
    if (wonBox > 0 && this.availableBoxes.length > 1) this.onSingleRecruit(wonBox);
    else this.showWon();
  }

  /** Moves a light from box to box until it stops at the won one, and then shows the reward. */
  private onSingleRecruit(wonBox: number): void {
    const steps = lightRun(this.availableBoxes, this.lastBox, wonBox);
    const light = this.view.getChild('img_light1');
    light.visible = true;
    const moveLight = (box: Box) => {
      light.rotation = (box - 1) * DEGREES_PER_BOX;
      this.view.getChild('img_hand').rotation = light.rotation;
    };
    // The timer of a step must not end those of the steps before.
    const replace = false;
    for (const { box, at } of steps) timer.once(at, this, () => moveLight(box as Box), [], replace);
    const lastStep = steps.at(-1)!;
    this.lastBox = lastStep.box;
    timer.once(lastStep.at + MS_BEFORE_REWARD, this, this.showWon);
  }

  private showWon(): void {
    const won = this.drawResult?.turntableAwards;
    this.drawResult = null;
    this.stopWheel();
    if (won) showRewards(won);
  }

  private stopWheel(): void {
    this.isDrawing = false;
    this.view.getChild('img_light1').visible = false;
    this.updateUI();
  }

  /** If the page closes while the wheel is turning, the player sees his rewards at once. */
  override onHide(): void {
    timer.clearAll(this);
    super.onHide();
    this.showWon();
    this.lastBox = 1;
    this.view.getChild('img_hand').rotation = 0;
  }
}

/** Item and count that 1 or 10 draws cost. */
function costOf(draws: 1 | 10) {
  // "type:item:count"
  const [, item, count] = TemplateReader.getGameConfig(draws === 1 ? Setting.ONE_DRAW : Setting.TEN_DRAWS).split(':');
  return { itemID: Number(item), demandNum: Number(count) };
}
