import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { ManageBasis } from '../core/ManageBasis';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { OtherPlayerDataLogic } from './OtherPlayerDataLogic';
import { NONE } from './comparePlayers';

/** Share of the whole bar that even the smallest value fills, so that it can be seen. */
const SMALLEST_BAR_SHARE = 0.03;

/** Pages of the controller `c_lolor`: the colour of the player's own value. */
enum Own {
  HIGHER,
  EQUAL,
  LOWER,
}

function comparisonOf(own: number, other: number): Own {
  if (own === other) return Own.EQUAL;
  return own > other ? Own.HIGHER : Own.LOWER;
}
/**
 * Milliseconds without a further change before the comparison is requested again. The player may improve a hero in
 * several quick steps, which need only one request.
 */
const MS_WITHOUT_CHANGE = 1000;

/**
 * Window that compares the player's progress with another player's. Its buttons open panels in which the player can
 * improve.
 */
export class PlayerInfosCompare extends QF_Window<'PlayerHead/PropContrast'> {
  /** For each row, the panel in which the player can improve the value, with its parameters; empty for none. */
  private readonly links = TemplateReader.getGameConfig(Setting.COMPARISON_LINKS).split(';');
  private otherLv = 0;

  constructor() {
    super('PlayerHead/PropContrast');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getImg('img_heroBg');
    view.getChild('lod_heroL').url = ResConfig.getImg('img_heroBlue');
    view.getChild('lod_heroR').url = ResConfig.getImg('img_heroRed');
    view.getChild('lst_prop').setRenderer(this, this.drawRow);
  }

  override onDisplay(record: ComPublicData): boolean {
    super.onDisplay(record);
    if (record.param) this.otherLv = Number(record.param);
    this.draw();
    GameEventManager.onMsg(Proto.API.ProtoPlayer_PlayerComparePlayerReq, this, this.draw);
    return true;
  }

  protected override belongingsChanged(): void {
    timer.once(MS_WITHOUT_CHANGE, this, OtherPlayerDataLogic.renewPlayerCompare);
  }

  override socketReconnect(): void {
    OtherPlayerDataLogic.renewPlayerCompare();
  }

  /** Shows both players with their power, and the rows of the comparison. */
  private draw(): void {
    const { selfInfo, otherInfo, CompareData } = OtherPlayerDataLogic;
    for (const [side, info] of [
      ['L', selfInfo],
      ['R', otherInfo],
    ] as const) {
      if (!info) continue;
      this.view.getChild(`com_name_${side}`).text = info.name;
      this.view.getChild(`com_power_${side}`).getChild('text_power').text = ComFunConfig.frameValue(Number(info.power));
      PlayerHeadFrameLogic.showHeadOf(this.view.getChild(`com_slot_${side}`), info.icon);
    }
    this.view.getChild('lst_prop').numItems = CompareData.length;
  }

  /**
   * Draws both players' values as bars. A value whose function a player has not unlocked shows "not open". If the own
   * value is lower, the page of `c_lolor` also shows the button to improve it.
   */
  private drawRow(index: number, item: UiOf<'PlayerHead/PropContrast.lst_prop_item'>): void {
    const [own, other, maximum, title, valueText, neededFunction] = OtherPlayerDataLogic.CompareData[index];
    // The client does not know what the other player (`R`) has unlocked: compares his level with the needed one.
    const isLocked = {
      L: neededFunction !== NONE && !FunctionManage.inst.IsOpen(neededFunction),
      R: neededFunction !== NONE && this.otherLv > 0 && FunctionManage.inst.getOpenLV(neededFunction) > this.otherLv,
    };
    item.setPage('c_line', index % 2);
    item.setPage('c_lolor', comparisonOf(own, other));
    item.getChild('text_title').text = TemplateReader.getLanguageById(title);
    for (const [side, amount] of [
      ['L', own],
      ['R', other],
    ] as const) {
      const bar = item.getChild(`bar_${side}`);
      bar.max = maximum;
      bar.value = isLocked[side] || !amount ? 0 : Math.max(amount, SMALLEST_BAR_SHARE * maximum);
      const shownAmount =
        valueText === NONE ? ComFunConfig.frameValue(amount) : TemplateReader.getLanguageById2(valueText, amount);
      item.getChild(`text_prop_${side}`).text = isLocked[side]
        ? TemplateReader.getLanguageById(Text.NOT_OPEN)
        : shownAmount;
    }
    const improveButton = item.getChild('btn_up');
    const canImprove = !!this.links[index];
    improveButton.visible = canImprove;
    improveButton.offAll(this);
    if (own < other && canImprove) improveButton.onClick(this, () => this.getPageUp(index, neededFunction));
  }

  /** Opens the panel in which the player can improve the value of a row, if he has unlocked it. */
  private getPageUp(index: number, gate: number): void {
    const isPower = index === 0;
    const neededFunctions = [isPower ? FunctionManageIdx.GETTINGSTRONGER : NONE, gate].filter((id) => id !== NONE);
    if (!neededFunctions.every((id) => FunctionManage.inst.IsOpenAndPrompt(id))) return;
    const [panel, params = ''] = this.links[index].split('|');
    ManageBasis.PanelManage.Jump(panel, params);
  }
}
