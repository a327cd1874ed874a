import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventType } from '../../core/GameEventType';
import { keepRows } from '../../core/keepRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { ActivityInfo } from '../ActivityInfo';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityLogic } from '../ActivityLogic';
import { firstRows, rowsOf, tablesOf } from '../activityRows';
import { ActivityWindow } from '../ActivityWindow';
import { getData } from '../heldActivities';
import { drawOfferCard } from '../offerCard';
import { type RowState, stateOf } from '../rowStates';
import { drawTargetRow } from '../targetRow';
import type { ActivityTreasureData } from './ActivityTreasureData';

const CHAPTER_TEXT = 105724;
/** Column `grade` of a chapter's best prize. */
const BEST_GRADE = 1;

/** Pages of the controller `c_type` of a prize. */
enum PrizeState {
  FOUND,
  NOT_FOUND,
}

type PrizeItem = UiOf<'Welfare/Treasureskim.lst_rewards_item'>;

/** Draws a prize, "type:id:count", with its name and the chapter in which it is hidden. */
function drawPrize(item: PrizeItem, chapter: number, reward: string): void {
  item.getChild('text_number').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, chapter);
  ComSlot.setComSlot(item.getChild('btn_best'), reward);
  item.getChild('text_name').text = itemRow(Number(reward.split(':')[1]))?.name ?? '';
}

/** The best prize of each chapter, and whether the player has found it. */
export class ActivityTreasureBest extends QF_Window<'Welfare/Treasureskim'> {
  constructor() {
    super('Welfare/Treasureskim');
  }

  /** Lists the best prizes. `record.type` is the chapter to scroll to. */
  override onDisplay(record: ActivityTreasureData): boolean {
    super.onDisplay(record);
    const activity = getData(record.activityId);
    if (!activity) return false;
    const bestPrizes = firstRows(activity, activity.worldLv).filter(({ grade }) => Number(grade) === BEST_GRADE);
    // Spots where the player has dug have the id of the prize in `proc`.
    const foundPrizes = new Set([...activity.mapItem.values()].map(({ proc }) => Number(proc)));
    const list = this.view.getChild('lst_rewards');
    list.setRenderer(this, (index: number, item: PrizeItem) => {
      const { id, type: chapter, rewards } = bestPrizes[index];
      item.setPage('c_type', foundPrizes.has(id) ? PrizeState.FOUND : PrizeState.NOT_FOUND);
      drawPrize(item, Number(chapter), activity.filled(rewards));
    });
    list.numItems = bestPrizes.length;
    list.scrollToView(Math.max(record.type - 1, 0));
    return true;
  }
}
