import { sendExchangeReq } from './claims';
import { getLeftNum } from './shops';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { CampData } from '../hero/troops/CampData';
import { HeroData } from '../hero/heroes/HeroData';
import { Amount } from '../items/bag/amount';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showPrice } from '../ui/widgets/costLine';
import type { ActivityExchangeParam } from './ActivityExchangeParam';
import { type ActivityRow, rowById } from './activityRows';
import { mostExchanges, needsWindow } from './exchanges';
import { getData } from './heldActivities';

const { COST_TYPE_HERO, COST_TYPE_ARMY } = GameDataConfig;
/**
 * State of the UI controller `control` in which the window `Win2_UseItem` offers an exchange. Other features use other
 * states of this window.
 */
const EXCHANGE_PAGE = 5;

/** Window that asks how many times the player wants to make an exchange. */
export class ActivityExchangeValue extends QF_Window<'Common/Win2_UseItem'> {
  private readonly amount = new Amount(this.view, this, this.step);
  private offer!: ActivityExchangeParam;
  private costs: string[] = [];
  private m_nMaxValue = 0;

  constructor() {
    super('Common/Win2_UseItem');
    const { view } = this;
    view.setPage('control', EXCHANGE_PAGE);
    view.getChild('lst_cost').setRenderer(this, (index, item) => showPrice(item, this.costs[index], this.amount.value));
    view.getChild('btn_use').text = TemplateReader.getLanguageById(Text.REDEEM);
    view.getChild('btn_use').onClick(this, this.exchange);
    view.getChild('btn_batchuse').onClick(this, () => this.step(this.m_nMaxValue));
  }

  /** Does not open if the player can make only a few exchanges. A tap on the offer then makes one without asking. */
  override onDisplay(record: ActivityExchangeParam): boolean {
    this.offer = record;
    if (!this.row || !needsWindow(this.updateMaximum())) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: TemplateReader.getLanguageById(Text.REDEEM) });
    this.amount.value = 1;
    this.belongingsChanged();
    return true;
  }

  private get row(): ActivityRow | undefined {
    const activity = getData(this.offer.activityId);
    return activity?.isShow ? rowById(activity, this.offer.temID) : undefined;
  }

  private get left(): number {
    return getLeftNum(getData(this.offer.activityId)!, this.offer.temID);
  }

  /** Updates the costs, and returns how many times the player can make the exchange now. */
  private updateMaximum(): number {
    const cost = String(this.row!.cost);
    this.costs = splitList(cost);
    return (this.m_nMaxValue = mostExchanges({ cost, left: this.left }));
  }

  /** Shows the offered reward and its price. Closes the window when the player cannot exchange any more. */
  protected override belongingsChanged(): void {
    const { row: exchangeOffer, view } = this;
    const canExchange = !!exchangeOffer && this.updateMaximum();
    if (!canExchange) return this.closeInterface();
    const [reward] = splitList(exchangeOffer.rewards as string);
    const { name, text, quality, owned } = describe(reward);
    this.setGrade(quality);
    ComSlot.setComSlot(view.getChild('com_icon'), reward);
    view.getChild('txt_name').text = name;
    view.getChild('txt_name').color = ComFunConfig.getColorOfQuality(quality);
    view.getChild('txt_value').text = `${TemplateReader.getLanguageById(Text.OWNED)}: ${owned}`;
    view.getChild('com_word').title = text;
    view.getChild('text_activity_num').text = TemplateReader.getLanguageById2(Text.LEFT, this.left);
    this.update();
  }

  private step(by: number): void {
    this.amount.value += by;
    this.update();
  }

  private update(): void {
    this.amount.limitTo(this.m_nMaxValue);
    this.view.getChild('lst_cost').numItems = this.costs.length;
  }

  private exchange(): void {
    sendExchangeReq(this.offer.activityId, this.offer.temID, this.amount.value);
    this.closeInterface();
  }
}

/**
 * Describes a reward, "type:id:count", and counts how many of it the player owns. A hero or a troop type can be owned
 * only once.
 */
function describe(reward: string): { name: string; text: string; quality: number; owned: number } {
  const [type, id] = reward.split(':').map(Number);
  if (type === COST_TYPE_HERO) {
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const owned = HeroData.getHero()[id] ? 1 : 0;
    return { name: hero?.name ?? '', text: hero?.Desc ?? '', quality: hero?.potential ?? 0, owned };
  }
  if (type === COST_TYPE_ARMY) {
    const troop = TemplateReader.getTemplateById(TemplateReader.ARMY, id);
    const isUnlocked = CampData.inst.getCamp(id)?.islock === 1;
    const owned = isUnlocked ? 1 : 0;
    return { name: troop?.name ?? '', text: troop?.desc ?? '', quality: troop?.quality ?? 0, owned };
  }
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
  return {
    name: item?.name ?? '',
    text: item?.desc ?? '',
    quality: item?.quality ?? 0,
    owned: CharData.getResValue(id),
  };
}
