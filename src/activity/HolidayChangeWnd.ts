import { ActivityDefineType } from '../core/ActivityDefineType';
import { ComFunConfig } from '../core/ComFunConfig';
import { costCount } from '../core/costs';
import { GameDataConfig } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent } from '../engine/ui/UiComponent';
import { itemRow } from '../items/itemRow';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ActivityLogic } from './ActivityLogic';
import { getData } from './heldActivities';
import type { HolidayChangeWndData } from './HolidayChangeWndData';

const USE = 1;
const TOO_EXPENSIVE = '#ff0000';
const TALENT_STONE = '14';
/** What is asked for is the offer's id, a thousand times, and how many of it. */
const OFFER = 1000;

/** Asks how often an offer is to be taken. */
export class HolidayChangeWnd extends QF_Window<'Common/Com_ShopBuy'> {
  private record!: HolidayChangeWndData;
  private count = 1;
  private most = 1;

  constructor() {
    super('Common/Com_ShopBuy');
    const { view } = this;
    view.getChild('btn_add').onClick(this, () => this.onClickAdd(1));
    view.getChild('btn_plus10').onClick(this, () => this.onClickAdd(10));
    view.getChild('btn_lessen').onClick(this, () => this.onClickLessen(1));
    view.getChild('btn_min10').onClick(this, () => this.onClickLessen(10));
    view.getChild('btn_return').onClick(this, this.closeInterface);
    view.getChild('btn_Ok').onClick(this, this.onClickOK);
  }

  override onDisplay(record: HolidayChangeWndData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.view.setPage('cBuyUse', record.type);
    this.view.getChild('lod_money_icon').url = ResConfig.getUItemIconUrl(this.costId);
    const limit = numberSetting(Setting.MOST_USED_AT_ONCE);
    this.most = record.maxNum > 0 ? Math.min(limit, record.maxNum) : limit;
    this.count = this.isUse ? 1 : Math.max(1, Math.min(this.affordable, this.most));
    this.updata();
    return true;
  }

  override onHide(): void {
    super.onHide();
    if (this.record) this.record.onCallbackOK = null;
  }

  private get isUse(): boolean {
    return this.record.type === USE;
  }

  private get costId(): number {
    return Number(this.record.costStr.split(':')[1]);
  }

  private get affordable(): number {
    return Math.floor(CharData.getResValue(this.costId) / (costCount(this.record.costStr) || 1));
  }

  private onClickAdd(step: number): void {
    const { most, affordable } = this;
    const wanted = this.count + step;
    const allowed = Math.min(wanted, most);
    if (allowed > affordable) {
      if (this.isUse) prompt(Text.PAYS_FOR_NONE);
      else prompt(Text.NOT_ENOUGH_OF, itemRow(this.costId)?.name);
    } else if (wanted > most) prompt(Text.NONE_LEFT_FOR_YOU);
    this.count = Math.max(1, Math.min(allowed, affordable));
    this.updata();
  }

  private onClickLessen(step: number): void {
    this.count = Math.max(1, this.count - step);
    this.updata();
  }

  private updata(): void {
    const { view, count, record } = this;
    const bar = view.getChild('bar_num');
    bar.max = this.most;
    bar.value = count;
    view.getChild('text_num').text = String(count);
    const total = costCount(record.costStr) * count;
    const isCovered = CharData.getResValue(this.costId) >= total;
    const text = view.getChild('text_costGold');
    text.text = ComFunConfig.frameValue2(total);
    text.color = isCovered ? GameDataConfig.RGB_C_WHITE : TOO_EXPENSIVE;
    view.getChild('btn_Ok').enabled = isCovered;
    const rewards = splitList(this.rewardsOfOne).map((entry) => entry.split(':'));
    const list = view.getChild('lst_item');
    list.itemRenderer = (index: number, slot: UiComponent) => {
      const [type, id, each] = rewards[index];
      ComSlot.setComSlot(slot, `${type}:${id}:${Number(each) * count}`).setOnClick(true);
    };
    list.numItems = rewards.length;
  }

  /** Offers of a hero's own event name his soul and his talent stone. */
  private get rewardsOfOne(): string {
    const { activityId, shopStr } = this.record;
    if (Number(getData(activityId)?.temActivityDefine.type) !== ActivityDefineType.HERORECUIT) return shopStr;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, ActivityLogic.getActivityGodRecruitHeroID());
    return ComFunConfig.formate(shopStr, hero?.needSoul, `${TALENT_STONE}${hero?.id}`);
  }

  private onClickOK(): void {
    const { record, count } = this;
    const { activityId, tempId, shopStr, costStr, onCallbackOK } = record;
    if (this.isUse) {
      record.onCallbackOK = null;
      record.useNum = count;
      onCallbackOK?.run();
    } else ActivityLogic.sendGetReward(activityId, OFFER * tempId + count, shopStr, costStr, count);
    this.closeInterface();
  }
}
