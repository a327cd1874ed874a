import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig as D } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { itemName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import type { UiObject } from '../engine/ui/UiObject';
import { BuildData } from './BuildData';
import type { BuildCondition } from './conditions';
import { ManorLogic } from './ManorLogic';
import { ConditionKind } from './rules';

/** Pages of the controller "c_type" in the row of a condition. */
enum ConditionPage {
  RESOURCE,
  BUILDING,
  PLAYER_LEVEL,
}

/** Value of `memo` for a popup without a note. */
const NO_NOTE = ' ';

/** The conditions for the next level of a building, each with a button that helps to meet it. */
export class ConditionList {
  m_aryUplevelNeedItem: BuildCondition[] = [];

  constructor(
    private readonly list: UiList,
    /** Closes the window, because the player goes to a building that he needs. */
    private readonly leave: () => void,
  ) {
    list.setRenderer(this, this.onRenderCondition);
  }

  show(conditions: BuildCondition[]): void {
    this.m_aryUplevelNeedItem = conditions.sort((a, b) => rank(a) - rank(b));
    this.refresh();
  }

  /** Called every second, for the progress of the buildings that are conditions. */
  refresh(): void {
    this.list.numItems = this.m_aryUplevelNeedItem.length;
  }

  /** Shows a condition for the next level, with a button that helps to meet it. */
  private onRenderCondition(index: number, row: UiObject): void {
    const item = row as UiOf<'Home/BuildUpLevelDialog.lst_condition_item'>;
    const condition = this.m_aryUplevelNeedItem[index];
    item.setPage('c_state', !condition.ok);
    item.setPage('c_type', conditionPage(condition));
    item.getChild('lod_icon').url = pictureOf(condition);
    const isPlayerLevel = condition.type === ConditionKind.PLAYER_LEVEL;
    item.getChild('lod_icon3').url = isPlayerLevel ? ResConfig.getMainInterfaceRes(D.RESOURCE_ID_EXP) : '';
    item.getChild('text_des').text = describe(condition);
    showProgress(item, condition);
    const jumpButton = item.getChild('btn_jump');
    jumpButton.visible = !condition.ok;
    jumpButton.offClick(this, this.onJump);
    jumpButton.onClick(this, this.onJump, [condition]);
  }

  /** Helps to meet a condition: shows where to get experience or a resource, or leads to the building to raise. */
  private onJump({ type, id, need_value }: BuildCondition): void {
    if (type === ConditionKind.PLAYER_LEVEL)
      openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: D.RESOURCE_ID_EXP, memo: NO_NOTE });
    else if (type === ConditionKind.BUILDING) this.raiseNeededBuilding(id);
    else openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: id, demandNum: need_value });
  }

  /** Completes the needed building if that is free of charge. Otherwise leads to it, unless it is locked. */
  private raiseNeededBuilding(buildId: number): void {
    const building = BuildData.getBuildInfoByBuildID(buildId);
    if (building?.isUplevelFree()) {
      ManorLogic.sendManorCDBuildReq({ landID: building.landID });
      return;
    }
    const showsReason = true;
    const isLocked = !!building && !BuildData.isUnLock(building.landID, showsReason);
    if (isLocked) return;
    this.leave();
    GameEventManager.event(E.BUILD_OPEN_BUILD_UPLEVEL, buildId);
  }
}

function conditionPage({ type }: BuildCondition): ConditionPage {
  if (type === ConditionKind.BUILDING) return ConditionPage.BUILDING;
  return type === ConditionKind.PLAYER_LEVEL ? ConditionPage.PLAYER_LEVEL : ConditionPage.RESOURCE;
}

function pictureOf({ type, id }: BuildCondition): string {
  if (type === ConditionKind.BUILDING) return ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, id);
  return type === ConditionKind.RESOURCE ? ResConfig.getUItemIconUrl(id) : '';
}

/** A condition as the player reads it, such as "Great Hall Lv. 3", "Player level 6" or "Wood: 200/800". */
function describe({ type, id, need_value: needed, value: present, ok, buildName }: BuildCondition): string {
  if (type === ConditionKind.BUILDING) return `${buildName}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${needed}`;
  if (type === ConditionKind.PLAYER_LEVEL)
    return ComFunConfig.frameColor(
      TemplateReader.getLanguageById2(Text.PLAYER_LEVEL, needed),
      ok ? D.RGB_C_ZiSeManZuLvColor : D.RGB_C_JINGSHIHONGColor,
    );
  return `${itemName(id)}: ${ComFunConfig.frameAbridgeColorCurrAndNeed(present, needed)}`;
}

/** If the condition is a building that is under construction, shows how long that still takes. */
function showProgress(item: UiOf<'Home/BuildUpLevelDialog.lst_condition_item'>, { type, id }: BuildCondition): void {
  const building = type === ConditionKind.BUILDING ? BuildData.getBuildInfoByBuildID(id) : undefined;
  const isUnderConstruction = !!building?.upgradeEndTime;
  item.setPage('c_BuildUplelve', isUnderConstruction);
  if (!isUnderConstruction) return;
  Object.assign(item.getChild('bar_build_uplevel'), {
    max: building.getUpgradeMaxTime(),
    value: building.getUpgradeCurTime(),
  });
  item.getChild('text_build_uplevel_time').text = ComFunConfig.frameTime(building.getUpgradeNeedTime());
}

/** Sort order of the conditions: player level, buildings, missing resources, sufficient resources. */
function rank({ type, ok }: BuildCondition): number {
  if (type === ConditionKind.PLAYER_LEVEL) return 0;
  if (type === ConditionKind.BUILDING) return 1;
  return ok ? 3 : 2;
}
