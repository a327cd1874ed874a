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
    this.view.getChild('list_expresslog').setRenderer(this, this.drawLine);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(LOG, this, this.UpData);
    this.UpData();
    return true;
  }

  UpData(): void {
    const { length } = EscortData.inst.AllEscortLog;
    this.view.setPage('c_type', length || Requests.isOpen(LOG) ? 0 : 1);
    this.view.getChild('list_expresslog').numItems = length;
  }

  private drawLine(index: number, item: UiOf<'AcEvent/Com_express_main3.list_expresslog_item'>): void {
    const { content, battleResult, createTime, languageId } = EscortData.inst.AllEscortLog[index];
    const time = Math.floor(num(createTime) / 1000);
    item.getChild('text_des').text = TemplateReader.getLanguageById2(languageId as TextId, ...logValues(content));
    item.setPage('c_result', battleResult === WON ? 0 : 1);
    item.getChild('text_year').text = TimeUtil.getDateTimeStr(time, TimeUtil.ymd);
    item.getChild('text_hour').text = TimeUtil.getDateTimeStr(time, TimeUtil.hms);
  }
}

/** Values for the text of a log entry. The second value is a list of items, which are shown by their coloured names. */
function logValues(content: string): string[] {
  const values = content.split(',');
  if (values[1])
    values[1] = ` ${splitList(values[1], ';')
      .flatMap((piece) => {
        const [, id, count] = piece.split(':');
        const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
        return row ? `[color=${ResConfig.getTxtQulityColor(row.quality)}]${row.name} X${count}[/color]` : [];
      })
      .join(', ')}`;
  return values;
}
