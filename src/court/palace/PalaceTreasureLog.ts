import { itemName } from '../../core/names';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { PalaceData } from '../PalaceData';
import { readChests } from '../treasurePlace';
import { OpenOnReply } from './OpenOnReply';
import type { PalaceVisitData } from './records';
import { sendeGetFactionKingTreasureEventLog } from '../treasureRequests';

type Season = PalaceData['treasureLog'][number];
type EventRow = UiOf<'Palace/win_log.lis_log_item.lis_log_item'>;

const LOG = Proto.API.ProtoFactionKingTreasure_FactionKingTreasureGetFactionKingTreasureEventLogReq;
const SEASON_TEXT = 802061;
const OPENED_TEXT = 802060;
const NOT_OPENED_TEXT = 802085;
/** "Opening: {time}" */
const OPENING_TIME_TEXT = Text.GATHERING_OPENS_IN;

/** What is known about the treasure of a season. The UI controller "c_none" shows the layout with this number. */
enum SeasonPage {
  EVENTS,
  NO_EVENTS,
  NOT_OPENED,
}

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

  /** Requests the log first. The reply opens the window again, with `isResp`. */
  override onDisplay(record: PalaceVisitData): boolean {
    // A player who comes back from another window (`isBack`) sees the log as he left it.
    if (!record.isResp && !record.isBack()) {
      this.panelOpener.request(LOG, () => sendeGetFactionKingTreasureEventLog());
      return false;
    }
    super.onDisplay(record);
    this.seasons = [...PalaceData.inst.treasureLog].reverse();
    const isEmpty = !this.seasons.length;
    this.view.setPage('c_infor', isEmpty);
    this.view.getChild('lis_log').numItems = this.seasons.length;
    return true;
  }

  /** Shows when the king of a season opened his treasure, how many chests it had, and who emptied them. */
  private drawSeason(index: number, item: UiOf<'Palace/win_log.lis_log_item'>): void {
    const { season, kingPlayerName, treasureId, treasureOpenTime, treasureEventLog } = this.seasons[index];
    const isOpened = Number(treasureOpenTime) > 0;
    item.getChild('text_title').text = TemplateReader.getLanguageById2(SEASON_TEXT, season);
    item.setPage('c_none', seasonPage(this.seasons[index]));
    item.getChild('text_item').text = isOpened
      ? TemplateReader.getLanguageById2(OPENED_TEXT, kingPlayerName, chestCount(treasureId))
      : TemplateReader.getLanguageById2(NOT_OPENED_TEXT, kingPlayerName);
    item.getChild('text_time').text = isOpened
      ? TemplateReader.getLanguageById2(OPENING_TIME_TEXT, timeText(treasureOpenTime))
      : '';
    const latestFirst = [...treasureEventLog].sort((a, b) => Number(b.createTime - a.createTime));
    const list = item.getChild('lis_log');
    list.itemRenderer = (line: number, row: EventRow) => drawEvent(latestFirst[line], row);
    list.numItems = isOpened ? latestFirst.length : 0;
  }
}

function seasonPage({ treasureOpenTime, treasureEventLog }: Season): SeasonPage {
  if (!(Number(treasureOpenTime) > 0)) return SeasonPage.NOT_OPENED;
  return treasureEventLog.length ? SeasonPage.EVENTS : SeasonPage.NO_EVENTS;
}

/** Number of chests of a treasure, of all kinds together. */
function chestCount(treasureId: number): number {
  const treasure = TemplateReader.getTemplateById(TemplateReader.HLMAPKINGDOMTREASURE, treasureId);
  return readChests(treasure).reduce((sum, { count }) => sum + count, 0);
}

/** Shows what a player found. `content` has his name, the reward as "type:id:count", and further values of the text. */
function drawEvent({ languageId, content, createTime }: Season['treasureEventLog'][number], row: EventRow): void {
  const [finder, reward, ...furtherValues] = content.split(',');
  const [, item, count] = (reward ?? '').split(':').map(Number);
  const found = `${itemName(item)} × ${count}`;
  row.getChild('text_time').text = `[${timeText(createTime)}]`;
  row.getChild('text_item').text = TemplateReader.getLanguageById2(
    languageId as TextId,
    finder,
    found,
    ...furtherValues,
  );
}
