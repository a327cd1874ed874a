import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { showRewards } from '../../ui/widgets/showRewards';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { lightRun } from './wheelRules';

const BOXES = [1, 2, 3, 4, 5] as const;
const ENDLESS_TEXT = 601789;
const EMPTY_TEXT = 601541;
const MS_BEFORE_REWARD = 500;
const { ProtoFaction_FactionTurntableAwardsReq: DRAW } = Proto.API;

type Draw = Reply<'ProtoFaction_FactionTurntableAwardsReq'>;

const boxIds = () =>
  TemplateReader.getTemplateArray(TemplateReader.FACTION_LV).map(({ lv, box }) => ({
    lv,
    ids: splitPlaces(box).map(Number),
  }));

/** Lowest legion level at which the wheel of fortune contains this reward box. */
const levelOfBox = (box: number) => boxIds().find(({ ids }) => ids[box - 1] > 0)?.lv ?? Infinity;

function costOf(draws: 1 | 10) {
  const [, item, count] = TemplateReader.getGameConfig(draws === 1 ? Setting.ONE_DRAW : Setting.TEN_DRAWS).split(':');
  return { itemID: Number(item), demandNum: Number(count) };
}

/**
 * The wheel of fortune with five reward boxes. The legion as a whole can win each box only a limited number of times.
 */
export class LegionCityWar_ZP extends Page<'Legion/com_tab3'> {
  /** What the player wins with the current spin; null when the wheel is not turning. */
  private drawResult: Draw | null = null;
  private isDrawing = false;
  /** Numbers of the boxes that could still be won when the wheel began to turn. */
  private availableBoxes: number[] = [];
  private lastBox = 1;

  constructor() {
    super('Legion/com_tab3');
    const { view } = this;
    view.getChild('lod_bg').url = 'res/bg/faction/bg_tab3.png';
    view.getChild('btn_one').onClick(this, this.draw, [1]);
    view.getChild('btn_ten').onClick(this, this.draw, [10]);
    for (const box of BOXES)
      view.getChild(`btn_box${box}`).onClick(this, () => {
        if (!this.isDrawing) openPanel(P.COMMON_BOX_VIEWINFOPOPUP, { boxID: boxIds().at(-1)!.ids[box - 1] });
      });
  }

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

  private stopWheel(): void {
    this.isDrawing = false;
    this.view.getChild('img_light1').visible = false;
    this.updateUI();
  }

  private updateUI(): void {
    const boxesLeft = LegionData.inst.m_mapLegionBoxLeftNum;
    if (!boxesLeft || this.isDrawing) return;
    this.availableBoxes = BOXES.filter(
      (box) => (boxesLeft[box] ?? 0) > 0 && levelOfBox(box) <= LegionData.inst.m_nLevel,
    );
    for (const box of BOXES) this.updateBoxRader(box, boxesLeft[box] ?? 0);
    for (const [draws, cost, button] of [
      [1, 'com_one', 'btn_one'],
      [10, 'com_ten', 'btn_ten'],
    ] as const) {
      const { itemID, demandNum } = costOf(draws);
      const label = this.view.getChild(cost);
      label.getChild('icon').url = ResConfig.getUItemIconUrl(itemID);
      label.getChild('title').text = String(demandNum);
      label.setPage('c_color', demandNum > CharData.getResValue(itemID));
      this.view.getChild(button).setPage('c_ani', LegionData.isZhuanpanShowRedDot(draws));
    }
  }

  private updateBoxRader(box: (typeof BOXES)[number], left: number): void {
    const button = this.view.getChild(`btn_box${box}`);
    const level = levelOfBox(box);
    const isClosed = LegionData.inst.m_nLevel < level;
    button.setPage('c_Box', box);
    button.setPage('c_state', isClosed ? 0 : left ? 1 : 2);
    button.getChild('text_number').text = box === 1 ? TemplateReader.getLanguageById(ENDLESS_TEXT) : String(left);
    button.title = isClosed
      ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEGION_LEVEL, level)
      : TemplateReader.getLanguageById(EMPTY_TEXT);
  }

  private draw(draws: 1 | 10): void {
    if (this.isDrawing) return;
    const cost = costOf(draws);
    if (CharData.getResValue(cost.itemID) < cost.demandNum) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, cost);
      return;
    }
    this.isDrawing = LegionLogic.sendGetCityWarZPGetReward(draws);
  }

  private showDraw(reply: Draw): void {
    this.drawResult = reply;
    // If the connection was lost before this reply, `isDrawing` was reset: set it again.
    this.isDrawing = true;
    if (reply.num > 0 && this.availableBoxes.length > 1) this.onSingleRecruit(reply.num);
    else this.showWon();
  }

  private onSingleRecruit(drawn: number): void {
    const run = lightRun(this.availableBoxes, this.lastBox, drawn);
    const light = this.view.getChild('img_light1');
    light.visible = true;
    for (const { box, at } of run)
      timer.once(
        at,
        this,
        () => {
          const target = this.view.getChild(`btn_box${box as (typeof BOXES)[number]}`);
          light.setXY(target.x, target.y);
        },
        [],
        false,
      );
    const last = run.at(-1)!;
    this.lastBox = last.box;
    timer.once(last.at + MS_BEFORE_REWARD, this, this.showWon);
  }

  private showWon(): void {
    const won = this.drawResult?.turntableAwards;
    this.drawResult = null;
    this.stopWheel();
    if (won) showRewards(won);
  }

  /** If the page closes while the wheel is turning, the player sees his rewards at once. */
  override onHide(): void {
    timer.clearAll(this);
    super.onHide();
    this.showWon();
    this.lastBox = 1;
  }
}
