import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { PropertySLogic } from '../player/PropertySLogic';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import { BuildData } from './BuildData';
import type { BuildCondition } from './conditions';
import { ManorLogic } from './ManorLogic';
import { HomeBuildUpLevelDialogData } from './panelRecords';
import { priceOfHaste, REMOVABLE } from './rules';

const {
  BUILD_UPLEVEL_NEED_JIAN_ZHU: BUILDING,
  BUILD_UPLEVEL_NEED_PLAYER_LEVEL: PLAYER,
  BUILD_UPLEVEL_NEED_ITEM: ITEM,
} = D;
const BUILD_NOW = 703058;
const UPGRADE_NOW = 703057;
const QUEUES_BUSY = 702001;
const START_SOUND = 132;

/** Builds on an empty plot, or raises a building by a level. */
export class HomeBuildUpLevelDialog extends QF_Window<'Home/BuildUpLevelDialog'> {
  private m_param = new HomeBuildUpLevelDialogData();
  private m_aryUplevelNeedItem: BuildCondition[] = [];
  private m_aryCurEffectData: string[] = [];
  private m_aryNextEffectData: string[] = [];
  private price = 0;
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
  }

  private get land() {
    return BuildData.instance.getBuildInfoByLandID(this.m_param.landID);
  }

  /** An empty plot counts as a building that has no level yet. */
  private get level(): number {
    return this.land && !this.land.isPlot ? this.land.level : 0;
  }

  override onDisplay(record: HomeBuildUpLevelDialogData | null = null): boolean {
    super.onDisplay(record);
    if (record) this.m_param = record;
    if (!this.land) return false;
    if (this.land.upgradeEndTime > 0) {
      openPanel(P.BUILD_UPLEVEL_CD_WND, { landID: this.m_param.landID });
      return false;
    }
    for (const type of [E.PLAYER_ATTR_UPDATE_SPECIFY, E.BUILD_UPDATE, E.PROPERTYS_LOGIC_UPDATE])
      GameEventManager.on(type, this, this.refresh);
    this.update();
    return true;
  }

  private refresh(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    const { land, level } = this;
    if (!land || land.upgradeEndTime > 0) {
      this.closeInterface();
      return;
    }
    const { id, landID } = this.m_param;
    const { view } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.BUILD, id);
    const next = TemplateReader.getBuildLevelById(id, level + 1);
    this.setTitle({ nLanguageID: level ? 702035 : Text.BUILD });
    view.setPage('c_level', next ? 0 : 1);
    view.setPage('c_buy', 1);
    view.getChild('txt_build_name').text = level
      ? TemplateReader.getLanguageById2(702149, row?.name, level)
      : String(row?.name ?? '');
    view.getChild('lod_BuildIcon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id);
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(
      TemplateReader.getBuildLevelById(id, level)?.boom ?? 0,
    );
    view.getChild('txt_title_1').text = TemplateReader.getLanguageById(level ? 702037 : 702036);
    this.m_aryCurEffectData = level ? BuildData.getEffectString(id, level) : [];
    this.m_aryNextEffectData = next
      ? BuildData.getEffectString(id, level + 1).filter((text) => !this.m_aryCurEffectData.includes(text))
      : [];
    view.getChild('lst_cur_effect').numItems = this.m_aryCurEffectData.length;
    view.getChild('lst_next_effect').numItems = this.m_aryNextEffectData.length;
    view.getChild('btn_remove').visible = Number(row?.type) === REMOVABLE && level > 0;
    this.m_aryUplevelNeedItem = BuildData.getBuildUpLevelNeedItemEx(landID, id, level + 1).sort(
      (a, b) => rank(a) - rank(b),
    );
    this.conditions.numItems = this.m_aryUplevelNeedItem.length;
    const time = next?.time ?? 0;
    this.showWays(
      level ? PropertySLogic.getBuildAttr(landID, 0, time) : PropertySLogic.getCreateBuildAttr(id, 0, time),
    );
  }

  private showWays(time: number): void {
    const { view } = this;
    const { level } = this;
    const missing = this.m_aryUplevelNeedItem.filter(({ ok }) => !ok);
    const lacks = missing.filter(({ type }) => type === ITEM);
    view.getChild('txt_uplevel_time').text = ComFunConfig.frameTime(time);
    Object.assign(view.getChild('btn_uplevel'), {
      title: TemplateReader.getLanguageById(level ? Text.UPGRADE : Text.BUILD),
      enabled: !missing.length,
    });
    Object.assign(view.getChild('btn_upgradeNow'), {
      title: TemplateReader.getLanguageById(level ? UPGRADE_NOW : BUILD_NOW),
      enabled: missing.length === lacks.length,
    });
    this.price = priceOfHaste(
      time,
      lacks.map(({ id, need_value, value }) => ({ id, count: need_value - value })),
      numberSetting,
    );
    view.getChild('com_value').title = String(this.price);
    view.setPage('c_free', this.price === 0 && missing.length === lacks.length ? 1 : 0);
  }

  private onRenderCondition(index: number, row: UiObject): void {
    const item = row as UiOf<'Home/BuildUpLevelDialog.lst_condition_item'>;
    const condition = this.m_aryUplevelNeedItem[index];
    const { type, id, need_value, value, ok } = condition;
    item.setPage('c_state', ok ? 0 : 1);
    item.setPage('c_type', type === BUILDING ? 1 : type === PLAYER ? 2 : 0);
    item.getChild('lod_icon').url =
      type === BUILDING
        ? ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id)
        : type === ITEM
          ? ResConfig.getMainInterfaceRes(id)
          : '';
    item.getChild('lod_icon3').url = type === PLAYER ? ResConfig.getMainInterfaceRes(D.RESOURCE_ID_EXP) : '';
    item.getChild('text_des').text =
      type === BUILDING
        ? `${condition.buildName}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${need_value}`
        : type === PLAYER
          ? TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, need_value)
          : `${TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.name ?? ''} ${ComFunConfig.frameAbridgeColorCurrAndNeed(value, need_value)}`;
    const jump = item.getChild('btn_jump');
    jump.visible = !ok;
    jump.offClick(this, this.onJump);
    jump.onClick(this, this.onJump, [condition]);
  }

  private onJump({ type, id, need_value }: BuildCondition): void {
    if (type !== BUILDING) {
      openPanel(
        P.COMMON_ITEM_ACCESSPOPUP,
        type === PLAYER ? { itemID: D.RESOURCE_ID_EXP, memo: ' ' } : { itemID: id, demandNum: need_value },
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

  private onUplevel(): void {
    if (ManorLogic.getBuildQueUseNum()) {
      QF_SoundManager.playOtherSound(START_SOUND);
      ManorLogic.sendUplevelBuild(this.step);
    } else if (!ManageBasis.PanelManage.getPanelData(P.BUILDQUEUElST)) {
      prompt(QUEUES_BUSY);
    } else {
      openPanel(P.BUILDQUEUElST);
    }
    guideDone();
  }

  private onUpgradeNow(): void {
    if (!this.price) {
      this.buy();
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: 1,
      content: TemplateReader.getLanguageById2(Text.ASK_FINISH_FOR_GOLD, this.price),
      okHandler: Callback.of(this, this.buy),
    });
  }

  private buy(): void {
    if (ManageBasis.CharData.getResValue(D.RESOURCE_ID_GOLD) < this.price) {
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
      state: 1,
      content: TemplateReader.getLanguageById(Text.ASK_DEMOLISH),
      okHandler: Callback.of(this, () => {
        ManorLogic.sendManorRemoveBuildReq({ landID: this.m_param.landID });
        this.closeInterface();
      }),
    });
  }
}

/** The player's level, buildings, what is missing, what is there. */
function rank({ type, ok }: BuildCondition): number {
  return type === PLAYER ? 0 : type === BUILDING ? 1 : ok ? 20 : 2;
}

function showText(row: UiObject, text: string): void {
  (row as UiOf<'Home/BuildUpLevelDialog.lst_cur_effect_item'>).getChild('text_des').text = text;
}
