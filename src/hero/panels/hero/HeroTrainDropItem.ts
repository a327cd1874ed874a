import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { ManageBasis } from '../../../core/ManageBasis';
import { MessageBoxID } from '../../../core/MessageBoxID';
import { cityName } from '../../../core/names';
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
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiText } from '../../../engine/ui/UiText';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { WorldMapLogic } from '../../../worldmap/WorldMapLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { press } from '../shared/press';
import { type TrainingSlot, trainingSlots } from './training';
import type { HeroTrainDropItemData } from './trainingRecords';
import { stagesWith, sweepsFor, type TrainingStage } from './trainingStages';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import type { ObtainItemSwapData1 } from '../../../ui/widgets/ObtainItemSwapData1';

type StageRow = UiOf<'Hero3/HeroTrainingPopup_new.lst_drop_item'>;

const { API } = Proto;
const { RESOURCE_ID_FOOD, RESOURCE_ID_GOLD, RESOURCE_ID_SILVER } = GameDataConfig;
const SWEEPS_AT_ONCE = 10;
/** Column of the VIP table with the number of purchases a day. */
const VIP_COLUMN = 'buyHeroTrain';
const NEEDED_TEXT = 110250;
const NO_ITEMS_TEXT = 201194;
const PURCHASES_LEFT_TEXT = 212078;
const ASK_PURCHASE_TEXT = 212075;
const ASK_SWEEP_TEXT = 212123;
const OPENS_AT_TEXT = 501092;
const STAGE_TEXT = 201207;

/** What the main button of a stage does; also the pages of "status". */
enum StageAction {
  SWEEP_UNTIL_ENOUGH,
  SWEEP_TEN_TIMES,
  /** The city of the stage is not cleared yet. */
  LOCKED,
  FIGHT,
}

/** Pages of "c_have": the list of stages, or a note until the game feature is unlocked. */
enum Stages {
  LIST,
  NOTE,
}

/** Why a sweep has ended. */
enum SweepEnd {
  FOUND_ENOUGH = 1,
  STOPPED_EARLY,
  DONE,
}

/** A request to sweep a stage, that is to repeat it without a fight. */
interface Sweep {
  stage: TrainingStage;
  count: number;
  /** Army food for all repetitions that the player needs. */
  food: number;
  /** Whether the sweep ends as soon as the player has enough items. */
  isUntilEnough?: boolean;
}

/** Shows one slot of a hero's training: what it needs, and where its item can be won or bought. */
export class HeroTrainDropItem extends QF_Window<'Hero3/HeroTrainingPopup_new'> {
  private record: HeroTrainDropItemData | null = null;
  private stages: TrainingStage[] = [];

  constructor() {
    super('Hero3/HeroTrainingPopup_new');
    const { view } = this;
    view.getChild('Btn').onClick(this, this.onTrain);
    view.getChild('Btn1').onClick(this, this.onBuy);
    view.getChild('lod_cost').url = ResConfig.getUItemIconUrl(RESOURCE_ID_SILVER);
    view.getChild('lod_cost1').url = ResConfig.getUItemIconUrl(RESOURCE_ID_GOLD);
    view.getChild('lod_swCost').url = ResConfig.getUItemIconUrl(RESOURCE_ID_FOOD);
    view.getChild('lst_drop').setVirtual();
    view.getChild('lst_drop').setRenderer(this, this.drawStage);
  }

  /** Opens with one slot of a hero's training. Closes when the player has bought the missing items. */
  override onDisplay(record: HeroTrainDropItemData | null): boolean {
    if (!record?.heroData) return false;
    this.record = record;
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
  private get slot(): TrainingSlot | undefined {
    return trainingSlots(this.record!.heroData!).find(({ slot }) => slot === this.record!.lackIdx);
  }

  /** Number of items that the player still lacks for the slot. */
  private get missing(): number {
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
    view.setPage('c_open', canBuyItems());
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
    this.showPurchase(hasItem);
    this.showStages();
  }

  /** Shows the price of the missing items in gold, and how often the player can still buy items today. */
  private showPurchase(hasItem: boolean): void {
    const { view, purchasesLeft } = this;
    view.getChild('Njin1').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.gold, this.price);
    view.getChild('text_desc').text = TemplateReader.getLanguageById(PURCHASES_LEFT_TEXT, purchasesLeft);
    // Without purchases left, the button leads to a higher VIP level that allows more.
    const leadsSomewhere = purchasesLeft > 0 || this.offersMore;
    view.getChild('Btn1').enabled = !hasItem && this.stages.length > 0 && leadsSomewhere;
  }

  /** Lists the stages that drop the item. */
  private showStages(): void {
    const { view } = this;
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    const neededLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.WMAP_HEROFIGHTING);
    view.setPage('c_have', isUnlocked ? Stages.LIST : Stages.NOTE);
    view.getChild('text_prompt').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, neededLevel);
    view.getChild('text_swCost').text = ComFunConfig.frameValue(CharData.armyFood);
    view.getChild('text_empty').visible = isUnlocked && !this.stages.length;
    view.getChild('lst_drop').numItems = this.stages.length;
  }

  /** Fills the slot. If the hero's level or items are missing, says so; if silver is missing, shows where to get it. */
  onTrain(): void {
    const { isReached, hasSilver, hasItem, silver, slot } = this.slot!;
    if (!isReached) prompt(Text.HERO_LEVEL_TOO_LOW);
    else if (!hasSilver) HeroData.getMoneyFrom(silver);
    else if (!hasItem) prompt(NO_ITEMS_TEXT);
    else {
      const { uid } = this.record!.heroData!;
      this.closeInterface();
      HeroLogic.sendHeroTrain(uid, slot);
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
        okHandler: Callback.of(this, this.buy),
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

  private buy(): void {
    const { price } = this;
    if (!CharData.isShortOfGold(price))
      HeroLogic.sendBuyTrainM(this.slot!.slot, this.stages[0].id, this.record!.heroData!.uid);
  }

  // Stages (battles of the campaign) that drop the item

  private actionOf(stage: TrainingStage): StageAction {
    if (stage.isLocked) return StageAction.LOCKED;
    if (!stage.stars) return StageAction.FIGHT;
    return this.missing ? StageAction.SWEEP_UNTIL_ENOUGH : StageAction.SWEEP_TEN_TIMES;
  }

  /** Draws a stage with its rewards and the buttons that fight or sweep it. */
  private drawStage(index: number, row: StageRow): void {
    const stage = this.stages[index];
    row.setPage('status', this.actionOf(stage));
    row.setPage('c_bg', index % 2);
    row.getChild('title').text = TemplateReader.getLanguageById(STAGE_TEXT, [cityName(stage.cityID), stage.instanceID]);
    row.getChild('text_openlv').text = TemplateReader.getLanguageById(
      stage.isLocked ? Text.CITY_NOT_CLEARED : Text.NOT_CLEARED,
    );
    const rewardList = row.getChild('lst_item');
    rewardList.itemRenderer = (i: number, cell: UiOf<'Common/slot_small'>) =>
      ComSlot.setComSlot(cell, stage.rewards[i]);
    rewardList.numItems = stage.rewards.length;
    showFood(row.getChild('text_swCost'), stage.food);
    showFood(row.getChild('text_swCost2'), this.sweepManyCost(stage));
    row.getChild('lod_swCost').url = row.getChild('lod_swCost2').url = ResConfig.getUItemIconUrl(RESOURCE_ID_FOOD);

    // The main button fights the stage or sweeps it many times.
    const button = row.getChild('btn_go');
    const titles: Record<StageAction, string> = {
      [StageAction.SWEEP_UNTIL_ENOUGH]: TemplateReader.getLanguageById(Text.UNTIL_ENOUGH),
      [StageAction.SWEEP_TEN_TIMES]: TemplateReader.getLanguageById(Text.SWEEPS, SWEEPS_AT_ONCE),
      [StageAction.LOCKED]: '',
      [StageAction.FIGHT]: TemplateReader.getLanguageById(Text.FIGHT),
    };
    button.title = titles[this.actionOf(stage)];
    // A player who has not won any of the stages yet is shown where to begin.
    const isFirstToFight = index === 0 && this.stages.every(({ stars }) => !stars);
    button.setPage('c_ani', isFirstToFight);
    press(button, this, () => this.onSweepMany(stage));
    press(row.getChild('btn_go2'), this, () => this.onSweepOnce(stage));
  }

  private sweepManyCost(stage: TrainingStage): number {
    return stage.food * (this.missing ? sweepsFor(this.missing, stage) : SWEEPS_AT_ONCE);
  }

  private onSweepOnce(stage: TrainingStage): void {
    const canSweep = !stage.isLocked && stage.stars > 0;
    if (canSweep) this.confirmIfEnough(() => this.sendSweep({ stage, count: 1, food: stage.food }));
  }

  /**
   * Opens the battle of a stage that the player has not won yet. Sweeps other stages until he has enough items, or ten
   * times if he already has.
   */
  private onSweepMany(stage: TrainingStage): void {
    // All stages are locked until `WorldMapData` is registered.
    if (stage.isLocked) return;
    const hasReachedCity = !!ManageBasis.classes.WorldMapData.WCityDataS.get(stage.cityID);
    if (!hasReachedCity) return;
    const hasWon = !!stage.stars;
    if (!hasWon) {
      // The window with the battles of the city also shows the item that the training needs.
      const { item, count, silver, slot } = this.slot!;
      openPanel(PanelManageIdx.MAP_HEROFIGHTING, {
        cityId: stage.cityID,
        itemId: item,
        itemNum: count,
        training: { heroUid: this.record!.heroData!.uid, heroTrainIdx: slot, lackStr: silver },
        fbid: stage.id,
      });
    } else if (this.missing) {
      const affordableSweeps = Math.floor(CharData.armyFood / stage.food);
      this.sendSweep({ stage, count: affordableSweeps, food: this.sweepManyCost(stage), isUntilEnough: true });
    } else
      this.confirmIfEnough(() => this.sendSweep({ stage, count: SWEEPS_AT_ONCE, food: SWEEPS_AT_ONCE * stage.food }));
  }

  /** Asks before a sweep that the training does not need, because the player already has enough items. */
  private confirmIfEnough(sweep: () => void): void {
    if (this.missing) sweep();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        PanelId: this.panelID,
        content: TemplateReader.getLanguageById(ASK_SWEEP_TEXT),
        okHandler: Callback.of(null, sweep),
      });
  }

  /** Requests a sweep, or shows where to get the missing army food. */
  private sendSweep(sweep: Sweep): void {
    const { stage, count, food, isUntilEnough } = sweep;
    // A sweep until the player has enough items can begin with food for a single repetition.
    const foodToBegin = isUntilEnough ? stage.food : food;
    if (CharData.armyFood < foodToBegin) {
      HeroData.getNeedItemFrom(RESOURCE_ID_FOOD, food);
      return;
    }
    // The text "item:count" ends the sweep early as soon as the player has found that many items.
    const itemsToFind = isUntilEnough ? `${this.slot!.item}:${this.missing}` : '';
    WorldMapLogic.sendMopupInst(stage.id, count, itemsToFind, this.resultsOf(sweep));
  }

  /**
   * Returns a function that makes the data of the results window. The function is called when the reply arrives, with
   * the number of repetitions (`passes`).
   */
  private resultsOf(sweep: Sweep): (passes: number) => Partial<ObtainItemSwapData1> {
    const { item, count: neededItems, silver: neededSilver, slot } = this.slot!;
    const training = {
      neddItemID: item,
      neddItemNum: neededItems,
      heroTrainIdx: slot,
      heroUid: this.record!.heroData!.uid,
      lackStr: neededSilver,
    };
    const wereItemsMissing = this.missing > 0;
    return (passes) => {
      const hasEnoughItems = CharData.getResValue(item) >= neededItems;
      const endReason = endOfSweep(sweep, passes, hasEnoughItems);
      const results = { fbid: sweep.stage.id, ...training, type: endReason };
      // `type2` lets the results window offer to train the hero, or to continue the sweep.
      return wereItemsMissing ? { ...results, type2: endReason } : results;
    };
  }
}

/** Why a sweep has ended after `passes` repetitions. The server stops early if the army food runs out. */
function endOfSweep({ count, isUntilEnough }: Sweep, passes: number, hasEnoughItems: boolean): SweepEnd {
  if (isUntilEnough) return hasEnoughItems ? SweepEnd.FOUND_ENOUGH : SweepEnd.STOPPED_EARLY;
  return passes < count ? SweepEnd.STOPPED_EARLY : SweepEnd.DONE;
}

/** Whether the player can buy training items: his VIP level allows it and he has unlocked the feature. */
function canBuyItems(): boolean {
  const vip = ManageBasis.classes.VipData;
  return (
    !!vip &&
    vip.getVipOpenFuncLv(VIP_COLUMN) <= CharData.vipLv &&
    FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_TRIAN_ADD)
  );
}

/** Shows an amount of army food, in red if the player has less. */
function showFood(text: UiText, food: number): void {
  text.text = ComFunConfig.frameValue(food);
  text.color = CharData.armyFood < food ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
}
