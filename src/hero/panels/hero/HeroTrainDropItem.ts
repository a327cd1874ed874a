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

type Row = UiOf<'Hero3/HeroTrainingPopup_new.lst_drop_item'>;

const { API } = Proto;
const { RESOURCE_ID_FOOD, RESOURCE_ID_GOLD, RESOURCE_ID_SILVER } = GameDataConfig;
const SWEEPS_AT_ONCE = 10;
const PURCHASES_VIP_ID = 30;
const VIP_COLUMN = 'buyHeroTrain';
const NEEDED_TEXT = 110250;
const NO_ITEMS_TEXT = 201194;
const PURCHASES_LEFT_TEXT = 212078;
const ASK_PURCHASE_TEXT = 212075;
const ASK_SWEEP_TEXT = 212123;
const OPENS_AT_TEXT = 501092;
const STAGE_TEXT = 201207;

enum Status {
  untilEnough,
  ten,
  locked,
  open,
}
enum Result {
  enough = 1,
  short,
  all,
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

  private get missing(): number {
    const { item, count } = this.slot!;
    return Math.max(0, count - CharData.getResValue(item));
  }

  private init({ name, key, bonus, item }: TrainingSlot): void {
    const { view } = this;
    if (this.m_strTitle) this.m_strTitle.text = TemplateReader.getLanguageById(name);
    view.getChild('attributes0').text = TemplateReader.getPropertyToName(key);
    view.getChild('attributes1').text = `+${bonus}`;
    ComSlot.setComSlot(view.getChild('icon_material'), `${ComSlot.ITEM}:${item}:0`, false).setShowName(false);
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, item);
    view.getChild('text_name').text = row?.name ?? '';
    view.getChild('text_name').color = ResConfig.getTxtQulityColor(Number(row?.quality));
    const vip = ManageBasis.classes.VipData;
    const sold =
      !!vip &&
      vip.getVipOpenFuncLv(VIP_COLUMN) <= CharData.vipLv &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.HERO_TRIAN_ADD);
    view.setPage('c_open', sold);
    this.stages = stagesWith(item);
    this.refreshItem();
  }

  refreshItem(): void {
    const { view } = this;
    const { item, count, silver, level, isReached, hasItem, hasSilver } = this.slot!;
    view.getChild('text_unm1').text = TemplateReader.getLanguageById(
      Text.TIMES,
      ComFunConfig.frameValue(CharData.getResValue(item)),
    );
    view.getChild('text_num2').text = TemplateReader.getLanguageById(NEEDED_TEXT, ComFunConfig.frameValue(count));
    view.getChild('Njin').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.silver, silver);
    view.getChild('Njin').visible = view.getChild('lod_cost').visible = isReached;
    view.getChild('prompt').text = isReached ? '' : TemplateReader.getLanguageById(Text.NEEDS_HERO_LEVEL, level);
    view.getChild('prompt').color = GameDataConfig.RGB_C_RED;
    view.getChild('Btn').setPage('c_ani', isReached && hasItem && hasSilver);
    view.getChild('Njin1').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.gold, this.price);
    view.getChild('text_desc').text = TemplateReader.getLanguageById(PURCHASES_LEFT_TEXT, this.purchasesLeft);
    view.getChild('Btn1').enabled = !hasItem && this.stages.length > 0 && (this.purchasesLeft > 0 || this.offersMore);

    const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    view.setPage('c_have', isOpen ? 0 : 1);
    view.getChild('text_prompt').text = TemplateReader.getLanguageById(
      OPENS_AT_TEXT,
      FunctionManage.inst.getOpenLV(FunctionManageIdx.WMAP_HEROFIGHTING),
    );
    view.getChild('text_swCost').text = ComFunConfig.frameValue(CharData.armyFood);
    view.getChild('text_empty').visible = isOpen && !this.stages.length;
    view.getChild('lst_drop').numItems = this.stages.length;
  }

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

  private get allowance(): number {
    return ManageBasis.classes.VipData.getVipAnyTimes(PURCHASES_VIP_ID);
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
    const [first] = this.stages;
    return first ? Math.ceil(sweepsFor(this.missing, first) * numberSetting(Setting.GOLD_PER_SWEEP)) : 0;
  }

  private onBuy(): void {
    if (!this.stages.length || !this.missing) return;
    if (this.purchasesLeft > 0) {
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.ONE_KEY_TRAIN_ADD,
        price: this.price,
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

  private drawStage(index: number, row: Row): void {
    const stage = this.stages[index];
    const { missing } = this;
    const statusOf = () => {
      if (stage.isLocked) return Status.locked;
      if (!stage.stars) return Status.open;
      return missing ? Status.untilEnough : Status.ten;
    };
    const status = statusOf();
    row.setPage('status', status);
    row.setPage('c_bg', index % 2);
    row.getChild('title').text = TemplateReader.getLanguageById(STAGE_TEXT, [cityName(stage.cityID), stage.instanceID]);
    row.getChild('text_openlv').text = TemplateReader.getLanguageById(
      stage.isLocked ? Text.CITY_NOT_CLEARED : Text.NOT_CLEARED,
    );
    const drops = row.getChild('lst_item');
    drops.itemRenderer = (i: number, cell: UiOf<'Common/slot_small'>) => ComSlot.setComSlot(cell, stage.rewards[i]);
    drops.numItems = stage.rewards.length;
    const cost = (text: UiText, food: number) => {
      text.text = ComFunConfig.frameValue(food);
      text.color =
        CharData.armyFood < food ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
    };
    cost(row.getChild('text_swCost'), stage.food);
    cost(row.getChild('text_swCost2'), this.sweepManyCost(stage));
    row.getChild('lod_swCost').url = row.getChild('lod_swCost2').url = ResConfig.getUItemIconUrl(RESOURCE_ID_FOOD);
    const sweepButton = row.getChild('btn_go');
    const titles: Record<Status, string> = {
      [Status.untilEnough]: TemplateReader.getLanguageById(Text.UNTIL_ENOUGH),
      [Status.ten]: TemplateReader.getLanguageById(Text.SWEEPS, SWEEPS_AT_ONCE),
      [Status.locked]: '',
      [Status.open]: TemplateReader.getLanguageById(Text.FIGHT),
    };
    sweepButton.title = titles[status];
    sweepButton.setPage('c_ani', index === 0 && this.stages.every(({ stars }) => !stars));
    press(sweepButton, this, () => this.onSweepMany(stage));
    press(row.getChild('btn_go2'), this, () => this.onSweepOnce(stage));
  }

  private sweepManyCost(stage: TrainingStage): number {
    return stage.food * (this.missing ? sweepsFor(this.missing, stage) : SWEEPS_AT_ONCE);
  }

  private onSweepOnce(stage: TrainingStage): void {
    if (!stage.isLocked && stage.stars) this.confirmIfEnough(() => this.sendSweep(stage, 1, stage.food));
  }

  private onSweepMany(stage: TrainingStage): void {
    if (stage.isLocked || !ManageBasis.classes.WorldMapData.WCityDataS.get(stage.cityID)) return;
    if (!stage.stars) {
      const { item, count, silver, slot } = this.slot!;
      openPanel(PanelManageIdx.MAP_HEROFIGHTING, {
        cityId: stage.cityID,
        itemId: item,
        itemNum: count,
        training: { heroUid: this.record!.heroData!.uid, heroTrainIdx: slot, lackStr: silver },
        fbid: stage.id,
      });
    } else if (this.missing)
      this.sendSweep(stage, Math.floor(CharData.armyFood / stage.food), this.sweepManyCost(stage), true);
    else this.confirmIfEnough(() => this.sendSweep(stage, SWEEPS_AT_ONCE, SWEEPS_AT_ONCE * stage.food));
  }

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

  /**
   * `food` is the amount of army food that the popup with the sources of food asks for if the player has too little.
   */
  private sendSweep(stage: TrainingStage, count: number, food: number, untilEnough = false): void {
    if (CharData.armyFood < (untilEnough ? stage.food : food)) {
      HeroData.getNeedItemFrom(RESOURCE_ID_FOOD, food);
      return;
    }
    const { missing } = this;
    const { item, count: needed, silver, slot } = this.slot!;
    const { uid } = this.record!.heroData!;
    WorldMapLogic.sendMopupInst(stage.id, count, untilEnough ? `${item}:${missing}` : '', (passes) => {
      const isShort = untilEnough ? CharData.getResValue(item) < needed : passes < count;
      const type = isShort ? Result.short : untilEnough ? Result.enough : Result.all;
      return {
        fbid: stage.id,
        neddItemID: item,
        neddItemNum: needed,
        heroTrainIdx: slot,
        heroUid: uid,
        lackStr: silver,
        type,
        ...(missing > 0 ? { type2: type } : {}),
      };
    });
  }
}
