import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { SysGameConfig as S } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UiPackage } from '../engine/ui/UiPackage';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { bonusPercent } from '../player/bonusSources';
import { CharData } from '../player/CharData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import { type BuildCell, secondsToBuild } from './city/BuildCell';
import { BuildData } from './BuildData';
import { effectChanges } from './city/buildingEffects';
import { ConditionList } from './ConditionList';
import type { BuildCondition } from './conditions';
import { ManorLogic } from './ManorLogic';
import { automaticPage, offerAutomaticBuilding } from './offerAutomaticBuilding';
import { HomeBuildUpLevelDialogData } from './panelRecords';
import { REMOVABLE_TYPE, ConditionKind } from './rules';
import { finishForGold } from './finishForGold';
import { finishNowPrice } from './speedUps';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { playAndRemove } from './city/playAndRemove';
import { soldItem } from './soldItem';

const BUILD_NOW_TEXT = 703058;
const UPGRADE_NOW_TEXT = 703057;
const BUILDING_TIME_TEXT = 702195;
/** Key of the bonus on the construction speed. */
const SPEED = D.PROPENTY_S_TYPE_BT + D.PROPERTY_VALUE_TYPE_PERCENTAGE;
const START_SOUND = 132;
const UPGRADE_TITLE_TEXT = 702035;
const NAME_AND_LEVEL_TEXT = 702149;
const NOW_AND_AFTERWARDS_TEXT = 702037;
const WHEN_BUILT_TEXT = 702036;

/**
 * Window for the next level of a building, which can also be the first one on an empty plot. The next level needs other
 * buildings, resources and time. Gold can replace the time and the missing resources, but nothing else.
 *
 * `update` draws the window, and redraws it after each change of the city. The player starts the construction
 * (`onUplevel`) or buys the finished level (`onUpgradeNow`). When the construction has started, `update` closes the
 * window.
 */
export class HomeBuildUpLevelDialog extends QF_Window<'Home/BuildUpLevelDialog'> {
  private m_param = new HomeBuildUpLevelDialogData();
  private m_aryCurEffectData: string[] = [];
  private m_aryNextEffectData: string[] = [];
  /** Price in gold to have the next level at once, as the window shows it. */
  private price = 0;
  /**
   * Ids of the missing resources that were reported to the server since the window was opened, so that each is reported
   * only once.
   */
  private readonly reported = new Set<number>();
  private readonly conditions = new ConditionList(this.view.getChild('lst_condition'), () => this.closeInterface());

  constructor() {
    super('Home/BuildUpLevelDialog');
    const { view } = this;
    view.getChild('lst_cur_effect').setRenderer(this, (index, row) => showText(row, this.m_aryCurEffectData[index]));
    view.getChild('lst_next_effect').setRenderer(this, (index, row) => showText(row, this.m_aryNextEffectData[index]));
    view.getChild('btn_uplevel').onClick(this, this.onUplevel);
    view.getChild('btn_upgradeNow').onClick(this, this.onUpgradeNow);
    view.getChild('btn_remove').onClick(this, this.onRemove);
    view.getChild('Btn_tips').onClick(this, () => openPanel(P.BUILD_INFO_DLG, { buildData: this.land }));
    view.getChild('btn_auto').onClick(this, () => openPanel(P.BUILD_AUTO_CREATE_RESULT));
    view.getChild('btn_add').onClick(this, showSpeedBonuses);
    // A tap on the effects gives them the place of the building's picture, and back.
    for (const name of ['lst_cur_effect', 'lst_next_effect'] as const)
      view.getChild(name).onSwitch(this, () => view.setPage('c_open', !this.hasLargeEffects));
  }

  private get hasLargeEffects(): boolean {
    return this.view.getController('c_open').selectedIndex === 1;
  }

  /** The plot with the building. */
  private get land() {
    return BuildData.instance.getBuildInfoByLandID(this.m_param.landID);
  }

  /** Current level of the building; 0 for an empty plot. */
  private get level(): number {
    return this.land && !this.land.isPlot ? this.land.level : 0;
  }

  /** Opens for a building, or for one to build on an empty plot. If it is under construction, opens the speed-up. */
  override onDisplay(record: HomeBuildUpLevelDialogData | null = null): boolean {
    if (record) this.m_param = record;
    if (!this.land) return false;
    const isUnderConstruction = this.land.upgradeEndTime > 0;
    if (isUnderConstruction) {
      openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_param.landID });
      return false;
    }
    super.onDisplay(record);
    // The server is told again which resources the player lacks.
    this.reported.clear();
    const showsLargeEffects = false;
    this.view.setPage('c_open', showsLargeEffects);
    for (const type of [E.BUILD_UPDATE, E.PROPERTYS_LOGIC_UPDATE, E.BUILD_AUTO_CREATE_UPDATE])
      GameEventManager.on(type, this, this.refresh);
    GameEventManager.on(E.BUILD_UPLEVEL, this, this.playLevelUp);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.eachSecond);
    this.update();
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Several events in a frame cause only one update. */
  private refresh(): void {
    timer.callLater(this, this.update);
  }

  /**
   * Shows the building, its next level, and what that needs. If the construction has started, closes the window
   * instead, and offers items to complete an upgrade at once.
   */
  update(): void {
    const { land } = this;
    if (!land) {
      this.closeInterface();
      return;
    }
    const isUnderConstruction = land.upgradeEndTime > 0;
    if (isUnderConstruction) {
      this.closeInterface();
      const isNewBuilding = !land.level;
      if (!isNewBuilding && canSpeedUp(land)) openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: land.landID });
      return;
    }
    this.showBuilding();
    this.showEffects();

    const { level } = this;
    const { id, landID } = this.m_param;
    const conditions = BuildData.getBuildUpLevelNeedItemEx(landID, id, level + 1);
    this.conditions.show(conditions);
    const seconds = secondsToBuild(landID, id, level);
    const unmet = conditions.filter(({ ok }) => !ok);
    const missingResources = unmet.filter(({ type }) => type === ConditionKind.RESOURCE);
    this.reportMissing(missingResources);
    this.showDuration(seconds);

    // Gold replaces missing resources, but not a missing building or player level.
    const canBuildForGold = unmet.length === missingResources.length;
    this.showButtons({ canBuild: !unmet.length, canBuildForGold });
    const missingAmounts = missingResources.map(({ id: resource, need_value: needed, value: owned }) => ({
      id: resource,
      count: needed - owned,
    }));
    this.price = finishNowPrice(seconds, missingAmounts, numberSetting);
    this.showPrice(canBuildForGold);

    this.showAutomatic();
    this.eachSecond();
  }

  /** Shows the building with its name, level and prosperity. */
  private showBuilding(): void {
    const { view, level } = this;
    const { id } = this.m_param;
    const building = TemplateReader.getTemplateById(TemplateReader.BUILD, id);
    const isTopLevel = !TemplateReader.getBuildLevelById(id, level + 1);
    const hasCard = ActivityPrivilegeLogic.isRYTX();
    this.setTitle({ nLanguageID: level ? UPGRADE_TITLE_TEXT : Text.BUILD });
    view.setPage('c_level', isTopLevel);
    // Hides the advertisement for the card that shortens constructions.
    view.setPage('c_buy', isTopLevel || hasCard);
    view.getChild('txt_build_name').text = level
      ? TemplateReader.getLanguageById2(NAME_AND_LEVEL_TEXT, building?.name, level)
      : (building?.name ?? '');
    view.getChild('lod_BuildIcon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id);
    const prosperity = TemplateReader.getBuildLevelById(id, level)?.boom ?? 0;
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(prosperity);
    const canBeDemolished = Number(building?.type) === REMOVABLE_TYPE && level > 0;
    view.getChild('btn_remove').visible = canBeDemolished;
  }

  /** Lists the effects that the next level changes, as they are now and as they will be. */
  private showEffects(): void {
    const { view, level } = this;
    view.getChild('txt_title_1').text = TemplateReader.getLanguageById(
      level ? NOW_AND_AFTERWARDS_TEXT : WHEN_BUILT_TEXT,
    );
    [this.m_aryCurEffectData, this.m_aryNextEffectData] = effectChanges(this.m_param.id, level);
    view.getChild('lst_cur_effect').numItems = this.m_aryCurEffectData.length;
    view.getChild('lst_next_effect').numItems = this.m_aryNextEffectData.length;
  }

  /** Tells the server which resources the player lacks, so that it can offer a suitable pack. */
  private reportMissing(resources: BuildCondition[]): void {
    for (const { id } of resources) {
      if (!this.reported.has(id)) ManageBasis.classes.TriggerGiftLogic.sendLackRes(id);
      this.reported.add(id);
    }
  }

  /** Shows how long the construction takes, and how long with the card (a paid subscription) that shortens it. */
  private showDuration(seconds: number): void {
    const { view } = this;
    view.getChild('txt_uplevel_time').text = ComFunConfig.frameTime(seconds);
    const secondsWithCard = ActivityPrivilegeLogic.getBuildRYTXLevelupTime(seconds);
    const advertisement = view.getChild('text_tips');
    advertisement.visible = !S.NOSHOWPAYFLAG;
    advertisement.text = TemplateReader.getLanguageById2(Text.WITH_CARD, ComFunConfig.frameTime(secondsWithCard));
  }

  /** Shows the buttons to start the construction, and to have the next level at once for gold. */
  private showButtons({ canBuild, canBuildForGold }: { canBuild: boolean; canBuildForGold: boolean }): void {
    const { view, level } = this;
    Object.assign(view.getChild('btn_uplevel'), {
      title: TemplateReader.getLanguageById(level ? Text.UPGRADE : Text.BUILD),
      enabled: canBuild,
    });
    Object.assign(view.getChild('btn_upgradeNow'), {
      title: TemplateReader.getLanguageById(level ? UPGRADE_NOW_TEXT : BUILD_NOW_TEXT),
      enabled: canBuildForGold,
    });
  }

  /** Shows the price to have the next level at once. If it is free, the button is highlighted outside the tutorial. */
  private showPrice(canBuildForGold: boolean): void {
    const { view, price } = this;
    Object.assign(view.getChild('com_value'), { title: String(price), visible: price > 0 });
    const hasNextLevel = !!TemplateReader.getBuildLevelById(this.m_param.id, this.level + 1);
    const isFree = hasNextLevel && price === 0 && canBuildForGold;
    view.setPage('c_free', isFree);
    const highlight = view.getChild('n84');
    highlight.visible = !S.GUIDE_ONGOING && isFree;
  }

  /** Shows the button of automatic building. It is highlighted if the player has a contract or has never opened it. */
  private showAutomatic(): void {
    const { view } = this;
    const isNew = GameLocalStorage.getItem(S.GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT) === null;
    view.setPage('c_auto', automaticPage());
    view.getChild('btn_auto').setPage('c_ani', isNew || BuildData.isHaveAutoCreateItem());
    view.getChild('btn_add').title =
      `${TemplateReader.getLanguageById(BUILDING_TIME_TEXT)}: ${ComFunConfig.frameValue(bonusPercent(SPEED))}%`;
  }

  /** Shows for how long automatic building continues, and the progress of the buildings that are conditions. */
  private eachSecond(): void {
    const secondsLeft = BuildData.getAutoCreateEndTime() - CharData.time;
    this.view.getChild('text_ayto_time').text = TemplateReader.getLanguageById2(
      Text.AUTOMATIC_BUILDING,
      ComFunConfig.frameTime(Math.max(Math.ceil(secondsLeft), 0)),
    );
    this.conditions.refresh();
  }

  /** Plays an animation over the picture when the building has been raised at once for gold. */
  private playLevelUp({ landID }: { landID: number }): void {
    if (landID !== this.m_param.landID) return;
    const picture = this.view.getChild('lod_BuildIcon');
    const clip = UiPackage.create('UIAni', 'ani_build') as UiMovieClip;
    picture.parent!.addChild(clip);
    clip.setXY(picture.x + (picture.width - clip.width) / 2, picture.y + (picture.height - clip.height) / 2);
    playAndRemove(clip);
  }

  /** What the requests to the server name: the building, its plot and its present level. */
  private get step() {
    return { buildID: this.m_param.id, landID: this.m_param.landID, buildLv: this.level };
  }

  /** Whether a building queue is free. If not, opens the list of queues. */
  private isAllowUplevel(): boolean {
    const { hasIdleBuildQueue } = BuildData.instance;
    if (!hasIdleBuildQueue) openPanel(P.BUILDQUEUElST);
    return hasIdleBuildQueue;
  }

  /** Starts the construction, which the legion can shorten. Outside the tutorial, then offers automatic building. */
  private onUplevel(): void {
    if (this.isAllowUplevel()) {
      QF_SoundManager.playOtherSound(START_SOUND);
      ManorLogic.sendUplevelBuild(this.step);
      if (LegionData.isHaveLegion()) prompt(Text.LEGION_HELPS);
    }
    if (S.GUIDE_ONGOING) guideDone();
    else offerAutomaticBuilding();
  }

  private onUpgradeNow(): void {
    finishForGold({
      popupID: MessageBoxID.BUILD_UPLEVEL,
      priceOf: () => this.price,
      subjectOf: () => [this.land?.upgradeEndTime, this.level].join(),
      buy: () => this.buy(),
    });
  }

  /** Has the next level built at once. If the player lacks gold, shows where to get it. */
  private buy(): void {
    if (CharData.getResValue(D.RESOURCE_ID_GOLD) < this.price) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_GOLD, demandNum: this.price });
      return;
    }
    const { step } = this;
    const isNewBuilding = !step.buildLv;
    // After an upgrade the window stays open for the next one.
    if (isNewBuilding) this.closeInterface();
    ManorLogic.sendTimelyUplevelBuild(step);
    guideDone();
  }

  /** Demolishes the building, after the player has confirmed it. */
  private onRemove(): void {
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(Text.ASK_DEMOLISH),
      okHandler: Callback.of(this, () => {
        ManorLogic.sendManorRemoveBuildReq({ landID: this.m_param.landID });
        this.closeInterface();
      }),
    });
  }
}

/** Whether the player's speed-up items cover the remaining time, except for the last seconds, which are free. */
function canSpeedUp(land: BuildCell): boolean {
  const speedUps = ManageBasis.classes.ShopLogic.getShopData(D.SHOP_TYPE_BUILD_CD).aryItem;
  const ownedSeconds = speedUps.reduce((sum, { temShop }) => {
    const item = soldItem(temShop);
    return sum + BagData.inst.getItemNum(item) * Number(itemRow(item)?.data ?? 0);
  }, 0);
  return land.getUpgradeNeedTime() - numberSetting(Setting.FREE_BUILDING_SECONDS) <= ownedSeconds;
}

/** Lists where the bonus on the construction speed comes from. */
function showSpeedBonuses(): void {
  openPanel(P.COMMON_PROPERTY_S_INFO, {
    type: SPEED,
    strTitle: TemplateReader.getLanguageById(BUILDING_TIME_TEXT),
  });
}

function showText(row: UiObject, text: string): void {
  (row as UiOf<'Home/BuildUpLevelDialog.lst_cur_effect_item'>).getChild('text_des').text = text;
}
