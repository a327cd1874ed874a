/*
 * Shows the effects of one team in a list and keeps their countdowns current. The record passed on
 * opening tells whose effects to fetch; a repeating timer then fetches them anew and sets the row
 * count again, which redraws the rows.
 */
import { GameDataConfig } from '../../core/GameDataConfig';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type BuffInfo, BuffLogic } from '../../player/BuffLogic';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { HMapBuffShowData } from './HMapBuffShowData';

const REFRESH_MS = 600;

/** Window with the effects that strengthen a team, and their remaining time. */
export class HMapBuffShow extends QF_Window<'Resource/HMapBuffShow'> {
  BuffArr: readonly BuffInfo[] = [];
  CurrTime = 0;
  private team: HMapBuffShowData | null = null;

  constructor() {
    super('Resource/HMapBuffShow');
    this.view.getChild('list_buff').setRenderer(this, this.showBuff);
  }

  override onDisplay(record: HMapBuffShowData | null = null): boolean {
    super.onDisplay(record);
    this.team = record;
    this.update();
    timer.loop(REFRESH_MS, this, this.update);
    return true;
  }

  /**
   * Takes the time once, so that all rows count down from the same moment. Without a team the list
   * is empty.
   */
  private update(): void {
    this.CurrTime = CharData.time;
    this.BuffArr = (this.team && BuffLogic.getGroupBuffArr(this.team.funcId, this.team.heroUidStr)) ?? [];
    this.view.getChild('list_buff').numItems = this.BuffArr.length;
  }

  /** Draws an effect, and for an effect that ends also its remaining time. */
  private showBuff(index: number, row: UiOf<'Resource/HMapBuffShow.list_buff_item'>): void {
    const { BuffTm: buff, endTime } = this.BuffArr[index];
    row.setPage('c_show', index % 2);
    ComSlot.setComSlot(row.getChild('btn_item'), `${GameDataConfig.COST_TYPE_ITEM}:${buff?.item ?? 0}:0`);
    row.getChild('text_name').text = buff?.name ?? '';
    // An effect without a template counts as permanent, like one with a negative duration. Such
    // rows get neither a countdown nor a bar.
    const duration = buff?.time ?? -1;
    const isPermanent = duration < 0;
    row.setPage('c_type', isPermanent);
    if (isPermanent) return;
    const secondsLeft = endTime - this.CurrTime;
    row.getChild('text_time').text = TimeUtil.numberToTime1(secondsLeft);
    const bar = row.getChild('bar_timeover');
    bar.max = duration;
    // The bar fills as time passes: with a duration of 600 and 150 seconds left, it stands at 450
    // of 600.
    bar.value = duration - secondsLeft;
  }
}
