import { itemName } from '../../core/names';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PalaceData } from '../PalaceData';
import { PalaceLogic } from '../PalaceLogic';
import { OpenOnReply } from './OpenOnReply';
import type { PalaceVisitData } from './records';

type Season = PalaceData['treasureLog'][number];

const LOG = Proto.API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq;
const SEASON_TEXT = 802061;
const OPENED_TEXT = 802060;
const NOT_OPENED_TEXT = 802085;
const EVENTS = 0;
const NO_EVENTS = 1;
const NOT_OPENED = 2;

const timeText = (milliseconds: bigint) => TimeUtil.getDateTimeStr(Number(milliseconds) / 1000, 'ymd_hms');

/** Lists the kings' treasures of past seasons (contests of four servers), and the players who emptied their chests. */
export class PalaceTreasureLog extends QF_Window<'Palace/win_log'> {
  private readonly panelOpener = new OpenOnReply(PanelManageIdx.PALACE_TREASURE_LOG);
  private seasons: Season[] = [];

  constructor() {
    super('Palace/win_log');
    const list = this.view.getChild('lis_log');
    list.setVirtual();
    list.setRenderer(this, this.drawSeason);
  }

  override onDisplay(record: PalaceVisitData): boolean {
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(LOG, () => PalaceLogic.sendeGetFactionKingTreasureEventLog());
      return false;
    }
    super.onDisplay(record);
    this.seasons = [...PalaceData.inst.treasureLog].reverse();
    this.view.setPage('c_infor', this.seasons.length ? 0 : 1);
    this.view.getChild('lis_log').numItems = this.seasons.length;
    return true;
  }

  private drawSeason(index: number, item: UiOf<'Palace/win_log.lis_log_item'>): void {
    const { season, kingPlayerName, treasureId, treasureOpenTime, treasureEventLog } = this.seasons[index];
    const isOpened = Number(treasureOpenTime) > 0;
    item.getChild('text_title').text = TemplateReader.getLanguageById2(SEASON_TEXT, season);
    item.setPage('c_none', !isOpened ? NOT_OPENED : treasureEventLog.length ? EVENTS : NO_EVENTS);
    const range = TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, treasureId)?.range ?? '';
    const total = range.split(',').reduce((sum, entry) => sum + (Number(entry.split(':')[1]) || 0), 0);
    item.getChild('text_item').text = isOpened
      ? TemplateReader.getLanguageById2(OPENED_TEXT, kingPlayerName, total)
      : TemplateReader.getLanguageById2(NOT_OPENED_TEXT, kingPlayerName);
    item.getChild('text_time').text = isOpened
      ? TemplateReader.getLanguageById2(Text.GATHERING_OPENS_IN, timeText(treasureOpenTime))
      : '';
    const events = [...treasureEventLog].sort((a, b) => Number(b.createTime - a.createTime));
    const list = item.getChild('lis_log');
    list.itemRenderer = (line: number, row: UiOf<'Palace/win_log.lis_log_item.lis_log_item'>) => {
      const { languageId, content, createTime } = events[line];
      const [who, reward, ...rest] = content.split(',');
      const [, id, count] = (reward ?? '').split(':').map(Number);
      const thing = `${itemName(id)} × ${count}`;
      row.getChild('text_time').text = `[${timeText(createTime)}]`;
      row.getChild('text_item').text = TemplateReader.getLanguageById2(languageId as TextId, who, thing, ...rest);
    };
    list.numItems = isOpened ? events.length : 0;
  }
}
