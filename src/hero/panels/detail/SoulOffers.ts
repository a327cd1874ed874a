import { sendGetReward } from '../../../activity/claims';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ActivityLogic } from '../../../activity/ActivityLogic';
import { CharData } from '../../../player/CharData';
import { showSource } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroShareUIData } from './detailRecords';

const LEFT_TEXT = 601564;
const TIMES_LEFT_TEXT = 601567;
const BUY_TEXT = 601577;
const TOO_FEW_TEXT = 601578;
const USED_UP_TEXT = 601580;
const SOLD_OUT_TEXT = 601586;
const ENOUGH_COLOR = '#CDEBF2';
const OPTIONS = [1, 2, 3] as const;
const LIMITED_OPTION = 3;
type Option = (typeof OPTIONS)[number];

/** What the souls are for; also the pages of "c_show". */
enum SoulsFor {
  ACTIVATION,
  NEXT_STAR,
  NOTHING,
}

/**
 * An offer of the activity that sells souls of a hero: three amounts (`item…`) with their prices (`cost…`). The third
 * can be bought only `time3` times; 0 means no limit.
 */
type OfferRow = Record<
  'id' | 'hero' | 'time3' | 'limitetime' | `cost${1 | 2 | 3}` | `item${1 | 2 | 3}`,
  string | number
>;

interface Offer {
  row: OfferRow;
  /** Number of souls that the player can still buy. */
  soulsLeft: number;
  /** How often the player has bought the third amount. */
  timesBought: number;
}

/**
 * Sells the souls of a hero (items that raise his star) next to his picture, while an activity offers them. The player
 * can buy one of three amounts. `draw` shows them, and `buy` requests one.
 */
export class SoulOffers {
  private record: HeroShareUIData | null = null;

  constructor(private readonly view: UiOf<'Hero3/HeroViewInfoPopup'>) {
    for (const option of OPTIONS)
      view.getChild(`btn_buy${option}`).getChild('btn_ok').onClick(this, this.buy, [option]);
  }

  show(record: HeroShareUIData): void {
    this.record = record;
    this.view.setPage('activity', record.activity);
    this.draw();
  }

  /** The activity's offer for the shown hero; null if the window was not opened by the activity. */
  private findOffer(): Offer | null {
    const activity = this.record?.activity ? ActivityLogic.inst.getData(this.record.activityId) : null;
    if (!activity) return null;
    // The first table that the activity names has the offers.
    const [offerTable] = activity.getTemplateName().split(',');
    const row = TemplateReader.getTemplateById(offerTable, this.record!.gatherHeroId) as OfferRow | undefined;
    if (!row) return null;
    const id = Number(row.id);
    return {
      row,
      soulsLeft: activity.mapItem.get(id)?.leftNum ?? 0,
      timesBought: Math.max(activity.mapOtherInfo[id] ?? 0, 0),
    };
  }

  /** Shows the three amounts with their prices, and how many souls are left to buy. */
  draw(): void {
    const offer = this.findOffer();
    if (!offer) return;
    const { row, soulsLeft } = offer;
    for (const option of OPTIONS) this.drawOption(option, row);

    // The offer may limit how often the player can buy the third amount.
    const thirdButton = this.view.getChild('btn_buy3');
    const timesAllowed = Number(row.time3);
    thirdButton.setPage('limited', timesAllowed > 0);
    thirdButton.getChild('text_limted').text = TemplateReader.getLanguageById(
      TIMES_LEFT_TEXT,
      timesAllowed - offer.timesBought,
    );

    this.drawOwnSouls(Number(row.hero));
    const { limitetime: soulsAtFirst } = row;
    // A red 0 if the souls are sold out.
    const soulsLeftText = soulsLeft || `[color=${GameDataConfig.RGB_C_JINGSHIHONGColor}]0[/color]`;
    const soulsText = TemplateReader.getLanguageById(LEFT_TEXT, [soulsLeftText, soulsAtFirst]);
    this.view.getChild('text_limited').text = soulsText;
  }

  private drawOption(option: Option, row: OfferRow): void {
    const button = this.view.getChild(`btn_buy${option}`);
    const cost = String(row[`cost${option}`]);
    button.getChild('lod_icon').url = ResConfig.getUItemIconUrl(cost.split(':')[1]);
    button.getChild('btn_ok').title = TemplateReader.getLanguageById(BUY_TEXT, costCount(row[`item${option}`]));
    button.getChild('text_cost').text = ComFunConfig.frameValue(costCount(cost));
    button.getChild('text_cost').color = canPay(cost) ? ENOUGH_COLOR : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  /** Shows how many souls the player has, and how many the hero needs to be activated or to gain a star. */
  private drawOwnSouls(heroId: number): void {
    const needed = HeroData.getNeedSoulNum(heroId);
    const bar = this.view.getChild('bar_own');
    bar.max = needed;
    bar.value = CharData.getResValue(Number(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.needSoul));
    bar.text = `${bar.value}/${needed}`;
    const isOwned = !!HeroData.getHeroAttributes(heroId);
    if (needed === 0) this.view.setPage('c_show', SoulsFor.NOTHING);
    else this.view.setPage('c_show', isOwned ? SoulsFor.NEXT_STAR : SoulsFor.ACTIVATION);
  }

  /** Buys one of the three amounts, or says why the player cannot buy it. */
  private buy(option: Option): void {
    const offer = this.findOffer();
    if (!offer) return;
    const { row, soulsLeft, timesBought } = offer;
    const price = String(row[`cost${option}`]);
    const amount = costCount(row[`item${option}`]);
    const timesAllowed = Number(row.time3);
    const isLimited = option === LIMITED_OPTION && timesAllowed > 0;
    if (soulsLeft <= 0) prompt(SOLD_OUT_TEXT);
    else if (amount > soulsLeft) prompt(TOO_FEW_TEXT);
    else if (isLimited && timesBought >= timesAllowed) prompt(USED_UP_TEXT);
    else if (!canPay(price)) showSource(price);
    else {
      // Stores which of the amounts the player has bought last.
      ActivityLogic.Activity_GatherHero_BuyTimes = option;
      // The last digit of the reward's id is the number of the chosen amount.
      const rewardId = Number(`${row.id}${option}`);
      sendGetReward(this.record!.activityId, rewardId, String(row[`item${option}`]));
    }
  }
}
