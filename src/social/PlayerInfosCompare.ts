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
import type { Comparison } from './comparePlayers';

type CompareRow = UiOf<'PlayerHead/PropContrast.lst_prop_item'>;

/** Share of the whole bar that even the smallest value fills, so that it can be seen. */
const SMALLEST_BAR_SHARE = 0.03;

/**
 * Milliseconds without a further change before the comparison is requested again. The player may improve a hero in
 * several quick steps, which need only one request.
 */
const MS_WITHOUT_CHANGE = 1000;

/** Pages of the controller `c_lolor`: the colour of the player's own value. */
enum Own {
  HIGHER,
  EQUAL,
  LOWER,
}

/**
 * Window that compares the player's progress with another player's. Its buttons open panels in which the player can
 * improve.
 *
 * `OtherPlayerDataLogic` requests the comparison, and opens the window when it has arrived. While the window is open,
 * the comparison is requested again after changes of the player's belongings, and drawn again.
 */
export class PlayerInfosCompare extends QF_Window<'PlayerHead/PropContrast'> {
  /** For each row, the panel in which the player can improve the value, with its parameters; empty for none. */
  private readonly links = TemplateReader.getGameConfig(Setting.COMPARISON_LINKS).split(';');
  /** Level of the other player; 0 if it is not known. */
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

  /** Compares a value of both players by two bars, and offers the player to improve his own. */
  private drawRow(index: number, item: CompareRow): void {
    const row = OtherPlayerDataLogic.CompareData[index];
    const { own, other, title, neededFunction } = row;
    item.setPage('c_line', index % 2);
    item.setPage('c_lolor', comparisonOf(own, other));
    item.getChild('text_title').text = TemplateReader.getLanguageById(title);

    const isUnlocked = neededFunction === undefined || FunctionManage.inst.IsOpen(neededFunction);
    drawBar(item, 'L', row, isUnlocked ? own : null);
    drawBar(item, 'R', row, this.isUnlockedByOther(row) ? other : null);

    // The button leads to a panel that improves the value. If the player's value is not lower, `c_lolor` hides it.
    const improveButton = item.getChild('btn_up');
    const canImprove = !!this.links[index];
    improveButton.visible = canImprove;
    improveButton.offAll(this);
    if (own < other && canImprove) improveButton.onClick(this, () => this.getPageUp(index, neededFunction));
  }

  /** The client only knows the other player's level, not what he has unlocked. */
  private isUnlockedByOther({ neededFunction }: Comparison): boolean {
    const isLevelKnown = this.otherLv > 0;
    if (neededFunction === undefined || !isLevelKnown) return true;
    return FunctionManage.inst.getOpenLV(neededFunction) <= this.otherLv;
  }

  /** Opens the panel in which the player can improve the value of a row, if he has unlocked it. */
  private getPageUp(index: number, gate?: number): void {
    const isPower = index === 0;
    const neededFunctions = [isPower ? FunctionManageIdx.GETTINGSTRONGER : undefined, gate];
    const isUnlocked = neededFunctions.every((id) => id === undefined || FunctionManage.inst.IsOpenAndPrompt(id));
    if (!isUnlocked) return;
    const [panel, params = ''] = this.links[index].split('|');
    ManageBasis.PanelManage.Jump(panel, params);
  }
}

/** Draws the value of the player (`L`) or of the other player (`R`); null if he has not unlocked it. */
function drawBar(item: CompareRow, side: 'L' | 'R', { barMaximum, valueText }: Comparison, value: number | null): void {
  const bar = item.getChild(`bar_${side}`);
  const text = item.getChild(`text_prop_${side}`);
  bar.max = barMaximum;
  bar.value = value ? Math.max(value, SMALLEST_BAR_SHARE * barMaximum) : 0;
  if (value === null) text.text = TemplateReader.getLanguageById(Text.NOT_OPEN);
  else text.text = valueText ? TemplateReader.getLanguageById2(valueText, value) : ComFunConfig.frameValue(value);
}

function comparisonOf(own: number, other: number): Own {
  if (own === other) return Own.EQUAL;
  return own > other ? Own.HIGHER : Own.LOWER;
}
