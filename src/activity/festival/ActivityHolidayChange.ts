import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityLogic } from '../ActivityLogic';
import { ActivityPage } from '../ActivityPage';
import type { ActivityParam } from '../ActivityParam';
import { PER_OFFER } from '../rowRules';
import { type RowState, rowStates } from '../rowStates';
import { affordable, isUsedUp, withCoin } from './festivalRows';

const LEFT_TEXT = 110156;
const LEFT_TODAY_TEXT = 110171;
const PER_DAY = 1;

/** Exchanges the coins of the festival for rewards. */
export class ActivityHolidayChange extends ActivityPage<'Holiday/Com_change'> {
  private offers: RowState[] = [];

  constructor() {
    super('Holiday/Com_change');
  }

  override onDisplay(record: ActivityParam): boolean {
    this.offers = [];
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    const receivedOffers = rowStates(activity).filter(({ id }) => activity.mapItem.has(id));
    const sorted = receivedOffers.sort((a, b) => Number(a.left <= 0) - Number(b.left <= 0) || a.id - b.id);
    const offers = (this.offers = keepRows(this.offers, sorted, ({ id }) => id));
    const list = this.view.getChild('lst_change');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_change.lst_change_item'>) => {
      const { id, row, left, goal } = offers[index];
      const cost = withCoin(row.cost, activity);
      const [, coin, count] = cost.split(':').map(Number);
      const most = affordable(activity, offers[index]);
      const isUsed = isUsedUp(offers[index]);
      item.name = `offer_${id}`;
      item.setPage('c_tab', isUsed ? 2 : most > 0 ? 1 : 0);
      item.getChild('img_bg').url = ResConfig.getUItemIconUrl(coin);
      item.getChild('text_number').text = `×${count}`;
      fillRewards(item.getChild('lst_item'), String(row.rewards));
      const color = left > 0 ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.getChild('text_desc').text = TemplateReader.getLanguageById2(
        Number(row.refresh) === PER_DAY ? LEFT_TODAY_TEXT : LEFT_TEXT,
        `${ComFunConfig.frameColor(left, color)}/${goal}`,
      );
      const button = item.getChild('btn_change');
      button.enabled = !isUsed;
      button.showRedPoint(!isUsed && most > 0);
      button.offAll(this);
      button.onClick(this, () => {
        if (!most) prompt(Text.TOO_FEW_TO_UNLOCK);
        else if (most === 1)
          ActivityLogic.sendGetReward(activity.activityId, PER_OFFER * id + 1, String(row.rewards), cost);
        else
          openPanel(PanelManageIdx.HOLIDAY_CHANGE_WND, {
            activityId: activity.activityId,
            tempId: id,
            shopStr: String(row.rewards),
            costStr: cost,
            maxNum: left,
            type: 0,
          });
      });
    });
    list.numItems = offers.length;
  }
}
