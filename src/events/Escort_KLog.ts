import { GameEventManager } from '../core/GameEventManager';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { Page } from '../ui/framework/Page';
import { EscortData } from './EscortData';

const { ProtoEscort_EscortGetEventLogReq: LOG } = Proto.API;
const WON = 1;

/** Log of the raids on the player's carts and of his own raids. */
export class Escort_KLog extends Page<'AcEvent/Com_express_main3'> {
  constructor() {
    super('AcEvent/Com_express_main3');
    this.view.getChild('list_expresslog').setRenderer(this, this.drawLogEntry);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(LOG, this, this.UpData);
    this.UpData();
    return true;
  }

  UpData(): void {
    const { length } = EscortData.inst.AllEscortLog;
    const isLoading = Requests.isOpen(LOG);
    this.view.setPage('c_type', !length && !isLoading);
    this.view.getChild('list_expresslog').numItems = length;
  }

  /** Draws a raid with its time, and whether the player has won. */
  private drawLogEntry(index: number, item: UiOf<'AcEvent/Com_express_main3.list_expresslog_item'>): void {
    const { content, battleResult, createTime, languageId } = EscortData.inst.AllEscortLog[index];
    const time = Math.floor(num(createTime) / 1000);
    const hasLost = battleResult !== WON;
    item.getChild('text_des').text = TemplateReader.getLanguageById2(languageId as TextId, ...logValues(content));
    item.setPage('c_result', hasLost);
    item.getChild('text_year').text = TimeUtil.getDateTimeStr(time, TimeUtil.ymd);
    item.getChild('text_hour').text = TimeUtil.getDateTimeStr(time, TimeUtil.hms);
  }
}

/** Values for the text of a log entry. The second value is a list of items, "type:id:count;…", which get their names. */
function logValues(content: string): string[] {
  const values = content.split(',');
  const items = values[1];
  if (items) values[1] = ` ${splitList(items, ';').flatMap(itemText).join(', ')}`;
  return values;
}

/** Coloured name and number of an item from "type:id:count"; empty if the item does not exist. */
function itemText(item: string): string | [] {
  const [, id, count] = item.split(':');
  const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
  return row ? `[color=${ResConfig.getTxtQulityColor(row.quality)}]${row.name} X${count}[/color]` : [];
}
