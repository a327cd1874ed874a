import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { itemName } from '../core/names';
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
import { PropertySLogic } from '../player/PropertySLogic';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import { MessageBox } from '../ui/widgets/MessageBox';
import type { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { effectChanges } from './buildingEffects';
import type { BuildCondition } from './conditions';
import { ManorLogic } from './ManorLogic';
import { HomeBuildUpLevelDialogData } from './panelRecords';
import { finishNowPrice, REMOVABLE_TYPE, ConditionKind } from './rules';
import { MessageBoxKind } from '../core/MessageBoxKind';

const BUILD_NOW_TEXT = 703058;
const UPGRADE_NOW_TEXT = 703057;
const BUILDING_TIME_TEXT = 702195;
const ASK_AUTOMATIC_TEXT = 713067;
const SPEED = D.PROPENTY_S_TYPE_BT + D.PROPERTY_VALUE_TYPE_PERCENTAGE;
const START_SOUND = 132;

/** Window to build on an empty plot or to upgrade a building. */
export class HomeBuildUpLevelDialog extends QF_Window<'Home/BuildUpLevelDialog'> {
  private m_param = new HomeBuildUpLevelDialogData();
  private m_aryUplevelNeedItem: BuildCondition[] = [];
  private m_aryCurEffectData: string[] = [];
  private m_aryNextEffectData: string[] = [];
  private price = 0;
  /**
   * Ids of the missing resources that were reported to the server since the window was opened, so that each is reported
   * only once.
   */
  private readonly reported = new Set<number>();
  private readonly conditions = this.view.getChild('lst_condition');

  constructor() {
    super('Home/BuildUpLevelDialog');
    const { view } = this;
    this.conditions.setRenderer(this, this.onRenderCondition);
    view.getChild('lst_cur_effect').setRenderer(this, (index, row) => showText(row, this.m_aryCurEffectData[index]));
    view.getChild('lst_next_effect').setRenderer(this, (index, row) => showText(row, this.m_aryNextEffectData[index]));
    view.getChild('btn_uplevel').onClick(this, this.onUplevel);
    view.getChild('btn_upgradeNow').onClick(this, this.onUpgradeNow);
    view.getChild('btn_remove').onClick(this, this.onRemove);
    view.getChild('Btn_tips').onClick(this, () => openPanel(P.BUILD_INFO_DLG, { buildData: this.land }));
    view.getChild('btn_auto').onClick(this, () => openPanel(P.BUILD_AUTO_CREATE_RESULT));
    view.getChild('btn_add').onClick(this, () =>
      openPanel(P.COMMON_PROPERTY_S_INFO, {
        type: SPEED,
        strTitle: TemplateReader.getLanguageById(BUILDING_TIME_TEXT),
      }),
    );
    for (const name of ['lst_cur_effect', 'lst_next_effect'] as const)
      view.getChild(name).onSwitch(this, () => view.setPage('c_open', 1 - view.getController('c_open').selectedIndex));
  }

  private get land() {
    return BuildData.instance.getBuildInfoByLandID(this.m_param.landID);
  }

  /** Current level of the building; 0 for an empty plot. */
  private get level(): number {
    return this.land && !this.land.isPlot ? this.land.level : 0;
  }

  override onDisplay(record: HomeBuildUpLevelDialogData | null = null): boolean {
    if (record) this.m_param = record;
    if (!this.land) return false;
    if (this.land.upgradeEndTime > 0) {
      openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_param.landID });
      return false;
    }
    super.onDisplay(record);
    this.reported.clear();
    this.view.setPage('c_open', 0);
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

  private refresh(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    const { land, level } = this;
    if (!land || land.upgradeEndTime > 0) {
      this.closeInterface();
      if (land?.level && canSpeedUp(land)) openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: land.landID });
      return;
    }
    const { id, landID } = this.m_param;
    const { view } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.BUILD, id);
    const next = TemplateReader.getBuildLevelById(id, level + 1);
    this.setTitle({ nLanguageID: level ? 702035 : Text.BUILD });
    view.setPage('c_level', next ? 0 : 1);
    view.setPage('c_buy', !next || ActivityPrivilegeLogic.isRYTX());
    view.getChild('txt_build_name').text = level
      ? TemplateReader.getLanguageById2(702149, row?.name, level)
      : (row?.name ?? '');
    view.getChild('lod_BuildIcon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id);
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(
      TemplateReader.getBuildLevelById(id, level)?.boom ?? 0,
    );
    view.getChild('txt_title_1').text = TemplateReader.getLanguageById(level ? 702037 : 702036);
    [this.m_aryCurEffectData, this.m_aryNextEffectData] = effectChanges(id, level);
    view.getChild('lst_cur_effect').numItems = this.m_aryCurEffectData.length;
    view.getChild('lst_next_effect').numItems = this.m_aryNextEffectData.length;
    view.getChild('btn_remove').visible = Number(row?.type) === REMOVABLE_TYPE && level > 0;
    this.m_aryUplevelNeedItem = BuildData.getBuildUpLevelNeedItemEx(landID, id, level + 1).sort(
      (a, b) => rank(a) - rank(b),
    );
    this.conditions.numItems = this.m_aryUplevelNeedItem.length;
    const time = next?.time ?? 0;
    this.showTimeAndPrice(
      level ? PropertySLogic.getBuildAttr(landID, 0, time) : PropertySLogic.getCreateBuildAttr(id, 0, time),
    );
    this.showAutomatic();
    this.eachSecond();
  }

  private showAutomatic(): void {
    const { view } = this;
    const hasItem = BuildData.isHaveAutoCreateItem();
    const isNew = GameLocalStorage.getItem(S.GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT) === null;
    const isOpen = FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT);
    view.setPage('c_auto', !isOpen ? 3 : BuildData.isAutoCreating ? 2 : hasItem ? 1 : 0);
    view.getChild('btn_auto').setPage('c_ani', isNew || hasItem);
    view.getChild('btn_add').title =
      `${TemplateReader.getLanguageById(BUILDING_TIME_TEXT)}: ${ComFunConfig.frameValue(bonusPercent(SPEED))}%`;
  }

  private eachSecond(): void {
    const secondsLeft = BuildData.getAutoCreateEndTime() - CharData.time;
    this.view.getChild('text_ayto_time').text = TemplateReader.getLanguageById2(
      Text.AUTOMATIC_BUILDING,
      ComFunConfig.frameTime(Math.max(Math.ceil(secondsLeft), 0)),
    );
    this.conditions.numItems = this.m_aryUplevelNeedItem.length;
  }

  private playLevelUp({ landID }: { landID: number }): void {
    if (landID !== this.m_param.landID) return;
    const picture = this.view.getChild('lod_BuildIcon');
    const clip = UiPackage.create('UIAni', 'ani_build') as UiMovieClip;
    picture.parent!.addChild(clip);
    clip.setXY(picture.x + (picture.width - clip.width) / 2, picture.y + (picture.height - clip.height) / 2);
    clip.setPlaySettings(0, -1, 1, -1, Callback.of(clip, clip.dispose));
  }

  private showTimeAndPrice(time: number): void {
    const { view } = this;
    const { level } = this;
    const missing = this.m_aryUplevelNeedItem.filter(({ ok }) => !ok);
    const lacks = missing.filter(({ type }) => type === ConditionKind.RESOURCE);
    for (const { id } of lacks) {
      if (!this.reported.has(id)) ManageBasis.classes.TriggerGiftLogic.sendLackRes(id);
      this.reported.add(id);
    }
    view.getChild('txt_uplevel_time').text = ComFunConfig.frameTime(time);
    Object.assign(view.getChild('text_tips'), {
      visible: !S.NOSHOWPAYFLAG,
      text: TemplateReader.getLanguageById2(
        Text.WITH_CARD,
        ComFunConfig.frameTime(ActivityPrivilegeLogic.getBuildRYTXLevelupTime(time)),
      ),
    });
    Object.assign(view.getChild('btn_uplevel'), {
      title: TemplateReader.getLanguageById(level ? Text.UPGRADE : Text.BUILD),
      enabled: !missing.length,
    });
    Object.assign(view.getChild('btn_upgradeNow'), {
      title: TemplateReader.getLanguageById(level ? UPGRADE_NOW_TEXT : BUILD_NOW_TEXT),
      enabled: missing.length === lacks.length,
    });
    this.price = finishNowPrice(
      time,
      lacks.map(({ id, need_value, value }) => ({ id, count: need_value - value })),
      numberSetting,
    );
    Object.assign(view.getChild('com_value'), { title: String(this.price), visible: this.price > 0 });
    const hasNext = !!TemplateReader.getBuildLevelById(this.m_param.id, level + 1);
    const isFree = hasNext && this.price === 0 && missing.length === lacks.length;
    view.setPage('c_free', isFree);
    view.getChild('n84').visible = !S.GUIDE_ONGOING && isFree;
  }

  private onRenderCondition(index: number, row: UiObject): void {
    const item = row as UiOf<'Home/BuildUpLevelDialog.lst_condition_item'>;
    const condition = this.m_aryUplevelNeedItem[index];
    const { type, id, need_value, value, ok } = condition;
    item.setPage('c_state', ok ? 0 : 1);
    item.setPage('c_type', type === ConditionKind.BUILDING ? 1 : type === ConditionKind.PLAYER_LEVEL ? 2 : 0);
    item.getChild('lod_icon').url =
      type === ConditionKind.BUILDING
        ? ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id)
        : type === ConditionKind.RESOURCE
          ? ResConfig.getUItemIconUrl(id)
          : '';
    item.getChild('lod_icon3').url =
      type === ConditionKind.PLAYER_LEVEL ? ResConfig.getMainInterfaceRes(D.RESOURCE_ID_EXP) : '';
    item.getChild('text_des').text =
      type === ConditionKind.BUILDING
        ? `${condition.buildName}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${need_value}`
        : type === ConditionKind.PLAYER_LEVEL
          ? ComFunConfig.frameColor(
              TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, need_value),
              ok ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor,
            )
          : `${itemName(id)}: ${ComFunConfig.frameAbridgeColorCurrAndNeed(value, need_value)}`;
    const work = type === ConditionKind.BUILDING ? BuildData.getBuildInfoByBuildID(id) : undefined;
    item.setPage('c_BuildUplelve', work?.upgradeEndTime ? 1 : 0);
    if (work?.upgradeEndTime) {
      Object.assign(item.getChild('bar_build_uplevel'), {
        max: work.getUpgradeMaxTime(),
        value: work.getUpgradeCurTime(),
      });
      item.getChild('text_build_uplevel_time').text = ComFunConfig.frameTime(work.getUpgradeNeedTime());
    }
    const jump = item.getChild('btn_jump');
    jump.visible = !ok;
    jump.offClick(this, this.onJump);
    jump.onClick(this, this.onJump, [condition]);
  }

  private onJump({ type, id, need_value }: BuildCondition): void {
    if (type !== ConditionKind.BUILDING) {
      openPanel(
        P.COMMON_ITEM_ACCESSPOPUP,
        type === ConditionKind.PLAYER_LEVEL
          ? { itemID: D.RESOURCE_ID_EXP, memo: ' ' }
          : { itemID: id, demandNum: need_value },
      );
      return;
    }
    const needed = BuildData.getBuildInfoByBuildID(id);
    if (needed?.isUplevelFree()) {
      ManorLogic.sendManorCDBuildReq({ landID: needed.landID });
    } else if (!needed || BuildData.isUnLock(needed.landID, true)) {
      this.closeInterface();
      GameEventManager.event(E.BUILD_OPEN_BUILD_UPLEVEL, id);
    }
  }

  private get step() {
    return { buildID: this.m_param.id, landID: this.m_param.landID, buildLv: this.level };
  }

  /** Whether a building queue is free. If not, opens the list of queues. */
  private isAllowUplevel(): boolean {
    const isIdle = ManorLogic.getBuildQueUseNum();
    if (!isIdle) openPanel(P.BUILDQUEUElST);
    return isIdle;
  }

  private onUplevel(): void {
    if (this.isAllowUplevel()) {
      QF_SoundManager.playOtherSound(START_SOUND);
      ManorLogic.sendUplevelBuild(this.step);
      if (LegionData.isHaveLegion()) prompt(Text.LEGION_HELPS);
    }
    if (S.GUIDE_ONGOING) guideDone();
    else this.offerAutomaticBuilding();
  }

  private offerAutomaticBuilding(): void {
    if (
      !MessageBox.IsPopupHide(MessageBoxID.BUILD_AUTO_CREATE_ITEM) &&
      !BuildData.isAutoCreating &&
      FunctionManage.inst.IsOpen(FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT) &&
      BuildData.isHaveAutoCreateItem()
    )
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION_HIDEABLE_TODAY,
        noLongerType: 1,
        popupID: MessageBoxID.BUILD_AUTO_CREATE_ITEM,
        content: TemplateReader.getLanguageById(ASK_AUTOMATIC_TEXT),
        okHandler: Callback.of(null, () => openPanel(P.BUILD_AUTO_CREATE_RESULT)),
      });
  }

  private onUpgradeNow(): void {
    const { price } = this;
    if (!price) {
      this.buy();
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.BUILD_UPLEVEL,
      price,
      // The message box closes when the text that `about` returns changes, for example when the price rises. A lower
      // price does not change this text.
      about: () => [this.land?.upgradeEndTime, this.level, this.price > price].join(),
      content: TemplateReader.getLanguageById2(Text.ASK_FINISH_FOR_GOLD, price),
      okHandler: Callback.of(this, this.buy),
    });
  }

  private buy(): void {
    if (CharData.getResValue(D.RESOURCE_ID_GOLD) < this.price) {
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_GOLD, demandNum: this.price });
      return;
    }
    const { step } = this;
    if (!step.buildLv) this.closeInterface();
    ManorLogic.sendTimelyUplevelBuild(step);
    guideDone();
  }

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
  const owned = ManageBasis.classes.ShopLogic.getShopData(D.SHOP_TYPE_BUILD_CD).aryItem.reduce((sum, { temShop }) => {
    const id = Number(temShop.item.split(':')[1]);
    return sum + BagData.inst.getItemNum(id) * Number(itemRow(id)?.data ?? 0);
  }, 0);
  return land.getUpgradeNeedTime() - numberSetting(Setting.FREE_BUILDING_SECONDS) <= owned;
}

/** Sort order of the conditions: player level, buildings, missing resources, sufficient resources. */
function rank({ type, ok }: BuildCondition): number {
  return type === ConditionKind.PLAYER_LEVEL ? 0 : type === ConditionKind.BUILDING ? 1 : ok ? 20 : 2;
}

function showText(row: UiObject, text: string): void {
  (row as UiOf<'Home/BuildUpLevelDialog.lst_cur_effect_item'>).getChild('text_des').text = text;
}
