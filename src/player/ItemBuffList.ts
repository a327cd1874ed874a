import { ComFunConfig } from '../core/ComFunConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { BonusPage } from './LastingBonusList';
import { CharData } from './CharData';
import { HBuffLogic } from './HBuffLogic';

const FOREVER = 'forever';

type BuffItem = UiOf<'PlayerHead/bonus'>;

/**
 * The list of the profile with the buffs (temporary bonuses) from used items, and the time that they have left. `show`
 * starts a countdown, which also removes the buffs that end.
 */
export class ItemBuffList {
  /** Ids of the buffs and their end times in milliseconds; an end below 0 means that the buff never ends. */
  private buffs: [id: string, end: number][] = [];

  constructor(private readonly view: UiOf<'PlayerHead/PlayerHead'>) {
    view.getChild('lst_AT1').setRenderer(this, this.BuffRender);
  }

  show(): void {
    timer.clear(this, this.countDown);
    this.buffs = Object.entries(HBuffLogic.m_pData);
    this.view.getChild('lst_AT1').numItems = this.buffs.length;
    this.view.getChild('text_noItems').visible = !this.buffs.length;
    const hasEndingBuff = this.buffs.some(([, end]) => end > 0);
    if (hasEndingBuff) timer.loop(1000, this, this.countDown);
  }

  /** Draws a buff with the texts of the item that gives it. Buffs without an item have their own texts. */
  private BuffRender(index: number, item: BuffItem): void {
    const [id] = this.buffs[index];
    const buff = TemplateReader.getTemplateById('HBuff', id);
    const usedItem = buff?.item ? TemplateReader.getTemplateById('Item', buff.item) : undefined;
    const texts = usedItem ?? buff;
    item.setPage('c_state', BonusPage.BUFF);
    item.getChild('text_name').text = texts?.name ?? '';
    item.getChild('text_des').text = texts?.desc ?? '';
    this.showTime(index, item);
  }

  private showTime(index: number, item: BuffItem): void {
    const [, end] = this.buffs[index];
    const secondsLeft = Math.max(end / 1000 - CharData.time, 0);
    item.getChild('text_time').text = end < 0 ? FOREVER : ComFunConfig.frameTime(secondsLeft);
  }

  /** Called each second: updates the times, and removes buffs that have ended. */
  private countDown(): void {
    const endedBuffs = this.buffs.filter(([, end]) => end > 0 && end / 1000 <= CharData.time);
    for (const [id] of endedBuffs) delete HBuffLogic.m_pData[id];
    if (endedBuffs.length) this.show();
    else this.view.getChild('lst_AT1').children.forEach((item, index) => this.showTime(index, item as BuffItem));
  }

  stop(): void {
    timer.clearAll(this);
  }
}
