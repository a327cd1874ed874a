import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { ManageBasis } from '../../../core/ManageBasis';
import { MessageBoxID } from '../../../core/MessageBoxID';
import { numberSetting } from '../../../core/numberSetting';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { RechargeTab } from '../../../core/RechargeTab';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { type TrainingSlot, trainingSlots } from './training';
import type { HeroTrainDropItemData } from './trainingRecords';
import { stagesWith, sweepsFor, type TrainingStage } from './trainingStages';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import { StageSweeps } from './StageSweeps';

const { API } = Proto;
const { RESOURCE_ID_FOOD, RESOURCE_ID_GOLD, RESOURCE_ID_SILVER } = GameDataConfig;
/** Column of the VIP table with the number of purchases a day. */
const VIP_COLUMN = 'buyHeroTrain';
const NEEDED_TEXT = 110250;
const NO_ITEMS_TEXT = 201194;
const PURCHASES_LEFT_TEXT = 212078;
const ASK_PURCHASE_TEXT = 212075;

/**
 * Shows one slot of a hero's training: what it needs, and where its item can be won (`StageSweeps`) or bought. The
 * player fills the slot with `onTrain`.
 */
export class HeroTrainDropItem extends QF_Window<'Hero3/HeroTrainingPopup_new'> {
  private record: HeroTrainDropItemData | null = null;
  /** The stages (battles of the campaign) that drop the item, the most suitable one first. */
  private stages: TrainingStage[] = [];
  private readonly sweeps = new StageSweeps(this.view, this);

  constructor() {
    super('Hero3/HeroTrainingPopup_new');
    const { view } = this;
    view.getChild('Btn').onClick(this, this.onTrain);
    view.getChild('Btn1').onClick(this, this.onBuy);
    view.getChild('lod_cost').url = ResConfig.getUItemIconUrl(RESOURCE_ID_SILVER);
    view.getChild('lod_cost1').url = ResConfig.getUItemIconUrl(RESOURCE_ID_GOLD);
    view.getChild('lod_swCost').url = ResConfig.getUItemIconUrl(RESOURCE_ID_FOOD);
  }

  /** Opens with one slot of a hero's training. Closes when the player has bought the missing items. */
  override onDisplay(record: HeroTrainDropItemData | null): boolean {
    if (!record?.heroData) return false;
    this.record = record;
    // Undefined if the tables lack the hero's training rank.
    const { slot } = this;
    if (!slot) return false;
    super.onDisplay(record);
    this.init(slot);
    GameEventManager.onMsg(API.ProtoHero_BuyHeroTrainReq, this, this.closeInterface);
    return true;
  }

  protected override belongingsChanged(): void {
    this.refreshItem();
  }

  protected override onNewDay(): void {
    this.refreshItem();
  }

  /** The slot with its current values, since items and silver change while the window is open. */
  get slot(): TrainingSlot | undefined {
    return trainingSlots(this.record!.heroData!).find(({ slot }) => slot === this.record!.lackIdx);
  }

  get heroUid(): number {
    return this.record!.heroData!.uid;
  }

  /** Number of items that the player still lacks for the slot. */
  get missing(): number {
    const { item, count } = this.slot!;
    return Math.max(0, count - CharData.getResValue(item));
  }

  /** Shows what does not change while the window is open: the slot's attribute and its item. */
  private init({ name, key, bonus, item }: TrainingSlot): void {
    const { view } = this;
    if (this.m_strTitle) this.m_strTitle.text = TemplateReader.getLanguageById(name);
    view.getChild('attributes0').text = TemplateReader.getPropertyToName(key);
    view.getChild('attributes1').text = `+${bonus}`;
    ComSlot.setComSlot(view.getChild('icon_material'), `${ComSlot.ITEM}:${item}:0`, false).setShowName(false);
    const itemRow = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    view.getChild('text_name').text = itemRow?.name ?? '';
    view.getChild('text_name').color = ResConfig.getTxtQulityColor(Number(itemRow?.quality));
    const vip = ManageBasis.classes.VipData;
    // The player can buy missing items with gold from a certain VIP level on.
    const canBuyItems =
      !!vip &&
      vip.getVipOpenFuncLv(VIP_COLUMN) <= CharData.vipLv &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_TRIAN_ADD);
    view.setPage('c_open', canBuyItems);
    this.stages = stagesWith(item);
    this.refreshItem();
  }

  /** Shows what the slot needs and what the player has of it. */
  refreshItem(): void {
    const { view } = this;
    const { item, count, silver, level, isReached, hasItem, hasSilver } = this.slot!;
    const ownCount = ComFunConfig.frameValue(CharData.getResValue(item));
    view.getChild('text_unm1').text = TemplateReader.getLanguageById(Text.TIMES, ownCount);
    view.getChild('text_num2').text = TemplateReader.getLanguageById(NEEDED_TEXT, ComFunConfig.frameValue(count));
    view.getChild('Njin').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.silver, silver);
    // Until the hero has the level for this slot, his missing level replaces the price.
    view.getChild('Njin').visible = view.getChild('lod_cost').visible = isReached;
    view.getChild('prompt').text = isReached ? '' : TemplateReader.getLanguageById(Text.NEEDS_HERO_LEVEL, level);
    view.getChild('prompt').color = GameDataConfig.RGB_C_RED;
    view.getChild('Btn').setPage('c_ani', isReached && hasItem && hasSilver);

    // The price of the missing items in gold, and how often the player can still buy items today.
    const { purchasesLeft } = this;
    view.getChild('Njin1').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.gold, this.price);
    view.getChild('text_desc').text = TemplateReader.getLanguageById(PURCHASES_LEFT_TEXT, purchasesLeft);
    // Without purchases left, the button leads to a higher VIP level that allows more.
    const leadsSomewhere = purchasesLeft > 0 || this.offersMore;
    view.getChild('Btn1').enabled = !hasItem && this.stages.length > 0 && leadsSomewhere;
    this.sweeps.showStages(this.stages);
  }

  /** Fills the slot. If the hero's level or items are missing, says so; if silver is missing, shows where to get it. */
  onTrain(): void {
    const { isReached, hasSilver, hasItem, silver, slot } = this.slot!;
    if (!isReached) prompt(Text.HERO_LEVEL_TOO_LOW);
    else if (!hasSilver) HeroData.getMoneyFrom(silver);
    else if (!hasItem) prompt(NO_ITEMS_TEXT);
    else {
      const { heroUid } = this;
      this.closeInterface();
      HeroLogic.sendHeroTrain(heroUid, slot);
    }
  }

  // Buying the missing items

  private get purchasesLeft(): number {
    return Math.max(0, this.allowance - HeroData.oneKeyAdd);
  }

  /** Number of purchases that the player's VIP level allows on a day. */
  private get allowance(): number {
    return ManageBasis.classes.VipData.getVipAnyTimes(VIP_COLUMN);
  }

  /** Whether a higher VIP level allows more purchases. */
  private get offersMore(): boolean {
    return ManageBasis.classes.VipData.getNextVipLv(VIP_COLUMN, this.allowance) > 0;
  }

  /**
   * Price of the missing items in gold: a fixed amount for each sweep (repetition of a stage without a fight) that
   * would be needed to win them.
   */
  private get price(): number {
    const [bestStage] = this.stages;
    return bestStage ? Math.ceil(sweepsFor(this.missing, bestStage) * numberSetting(Setting.GOLD_PER_SWEEP)) : 0;
  }

  /** Asks whether to buy the missing items. If the player has used up his purchases, offers him a higher VIP level. */
  private onBuy(): void {
    if (!this.stages.length || !this.missing) return;
    if (this.purchasesLeft > 0) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.ONE_KEY_TRAIN_ADD,
        price: this.price,
        // The question closes when the price changes.
        about: () => this.price,
        PanelId: this.panelID,
        content: TemplateReader.getLanguageById(ASK_PURCHASE_TEXT, [this.price, this.purchasesLeft]),
        okHandler: Callback.of(this, () => {
          if (!CharData.isShortOfGold(this.price))
            HeroLogic.sendBuyTrainM(this.slot!.slot, this.stages[0].id, this.heroUid);
        }),
      });
    } else if (this.offersMore) {
      const title = TemplateReader.getLanguageById(Text.VIP);
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        title,
        rightBtn: title,
        content: TemplateReader.getLanguageById(Text.MORE_WITH_VIP),
        okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
      });
    }
  }
}
