import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { itemRow } from '../../items/itemRow';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { firstRows } from '../activityRows';
import { getData } from '../heldActivities';
import type { ActivityTreasureData } from './ActivityTreasureData';
import { BEST_GRADE } from '../treasurePrizes';

const CHAPTER_TEXT = 105724;

/** Pages of the controller `c_type` of a prize. */
enum PrizeState {
  FOUND,
  NOT_FOUND,
}

type PrizeItem = UiOf<'Welfare/Treasureskim.lst_rewards_item'>;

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
      // "type:id:count"
      const prize = activity.filled(rewards);
      item.getChild('text_number').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, Number(chapter));
      ComSlot.setComSlot(item.getChild('btn_best'), prize);
      item.getChild('text_name').text = itemRow(Number(prize.split(':')[1]))?.name ?? '';
    });
    list.numItems = bestPrizes.length;
    list.scrollToView(Math.max(record.type - 1, 0));
    return true;
  }
}
