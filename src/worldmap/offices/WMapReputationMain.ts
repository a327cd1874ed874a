import { ComFunConfig } from '../../core/ComFunConfig';
import { MINUTE } from '../../core/day';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ColorGoldSwitchType } from '../../player/ColorGoldSwitchType';
import { Marked } from '../../core/Marked';
import { RechargeLogic } from '../../shop/recharge/RechargeLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CityData } from '../CityData';
import { CityLogic } from '../CityLogic';
import { OfficeAction } from '../seatRules';
import { rankProgress, fillBonuses, showRank } from './officerRank';

type Rank = RowOf<typeof TemplateReader.CITYOFFICERLEVEL>;
type Condition = UiOf<'Reputation/Reputation_Main.lst_mission_item'>;

const CONDITIONS_FIRST_TEXT = 503112;
/** Type of the condition "time in office", whose progress is counted in seconds and shown in minutes. */
const TIME_IN_OFFICE = '131';
/** Pages of the button that buys the gift pack of an officer rank. */
enum Pack {
  FOR_SALE,
  BOUGHT = 2,
}

/**
 * Window with the player's officer rank, and with the conditions for the next one. When he has fulfilled them all, he can
 * rise (`riseInRank`). The reply raises `CITY_OFFICER_LEVEL`, which draws the new rank.
 */
export class WMapReputationMain extends QF_Window<'Reputation/Reputation_Main'> {
  /** The player's rank, and the next one; undefined at the highest rank. Set by `update`. */
  private rank!: Rank;
  private next: Rank | undefined;

  constructor() {
    super('Reputation/Reputation_Main');
    const { view } = this;
    view.getChild('lst_mission').setRenderer(this, this.drawCondition);
    view.getChild('btn_upgrade').onClick(this, this.riseInRank);
    view.getChild('btn_recharge').onClick(this, () => {
      if (!this.isPackBought) RechargeLogic.sendPlayerRechargeReq({ id: this.rank.rechargeid });
    });
    view.getChild('btn_cityofficer').onClick(this, () => {
      this.closeInterface();
      openPanel(P.MAP_CITY_OFFICER);
    });
  }

  /** Opens only after the server has sent the player's progress towards the next rank. */
  override onDisplay(): boolean {
    const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, CharData.PosLv);
    const next = TemplateReader.getCityOfficerLevelNextTemplateById(CharData.PosLv);
    const isProgressMissing = !!next && !rankProgress(next.id);
    if (!rank || isProgressMissing) return false;
    super.onDisplay();
    this.update();
    for (const type of [E.CITY_OFFICER_LEVEL, E.CITY_OFFICER_MISS_UODATA])
      GameEventManager.on(type, this, () => this.update());
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private get isPackBought(): boolean {
    return CharData.checkComRwdSign(`cityPos_${this.rank.id}`, Marked.EVER);
  }

  /** Shows the player's rank, the next one, and the gift pack that he can buy for his rank. */
  private update(): void {
    const { view } = this;
    const rank = TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, CharData.PosLv);
    if (!rank) {
      this.closeInterface();
      return;
    }
    this.rank = rank;
    this.next = TemplateReader.getCityOfficerLevelNextTemplateById(rank.id);
    showRank(view.getChild('com_reputation1'), rank);
    fillBonuses(view.getChild('lst_prop1'), rank);
    view.getChild('btn_upgrade').setPage('c_ani', CityData.inst.isShowCityOfficerLevelRed());

    // The next rank with its conditions, its rewards and its price.
    const { next } = this;
    view.setPage('c_state', !next);
    if (next) {
      showRank(view.getChild('com_reputation2'), next);
      fillBonuses(view.getChild('lst_prop2'), next);
      view.getChild('lst_mission').numItems = next.desc.split('|').length;
      fillRewards(view.getChild('lst_rewards'), next.firstReward);
      const cost = view.getChild('lbl_cost');
      cost.visible = !!next.cost;
      ComSlot.setComSlot(cost.getChild('icon'), next.cost, false);
      cost.getChild('title').text = ComFunConfig.frameColorCurrItem2(next.cost);
    }

    // The gift pack that holders of the present rank can buy once.
    const { rechargeid: product, GiftRewards: contents } = rank;
    view.setPage('c_recharge', !!product);
    if (!product) return;
    fillRewards(view.getChild('lst_rewards2'), contents);
    const buy = view.getChild('btn_recharge');
    buy.setPage('cType', this.isPackBought ? Pack.BOUGHT : Pack.FOR_SALE);
    const price = TemplateReader.getTemplateById(TemplateReader.RECHARGE, product)?.num ?? 0;
    buy.getChild('title').text = TemplateReader.getLanguageById2(Text.BUY_FOR_MONEY, price);
    // Where colour gold replaces payments in money, the button shows the price in colour gold.
    CharData.updateColorGoldButton(ColorGoldSwitchType.ColorGoldSwitchType_DEFAULT, -1, buy, price);
  }

  /** Draws a condition for the next rank, with the player's progress and a button that leads to the right place. */
  private drawCondition(index: number, item: Condition): void {
    const next = this.next!;
    // Columns of a rank hold one part for each condition: "part|part|…".
    const partOf = (column: string) => column.split('|')[index] ?? '';
    const { state: isFulfilled = 0, proc: progress = 0 } = rankProgress(next.id)?.[index] ?? {};
    const isTimeInOffice = partOf(next.missions) === TIME_IN_OFFICE;
    const shownProgress = isTimeInOffice ? Math.floor(progress / MINUTE) : progress;
    const color = isFulfilled ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    const progressText = `[color=${color}]${shownProgress}[/color]`;
    item.getChild('text_aimUnit').text = partOf(next.desc).replace('{s1}', progressText);
    item.setPage('c_state', isFulfilled);
    const goButton = item.getChild('btn_jump');
    goButton.offAll(this);
    goButton.onClick(this, () => ManageBasis.PanelManage.Jump(partOf(next.pl_id), partOf(next.pl_param), this));
  }

  /** Called for a tap on the button: takes the player to the next rank, or tells him what is missing. */
  private riseInRank(): void {
    const { next } = this;
    if (!next) return;
    const isFulfilled = rankProgress(next.id)?.every(({ state }) => state === 1);
    if (!isFulfilled) {
      prompt(CONDITIONS_FIRST_TEXT);
      return;
    }
    const [, itemID, demandNum] = next.cost.split(':').map(Number);
    if (CharData.getResValue(itemID) < demandNum) openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum });
    else CityLogic.sendCityPosCommon(OfficeAction.RISE);
  }
}
