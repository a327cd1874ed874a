/*
 * Importing this module registers the city feature with the rest of the game: handlers for server
 * replies, hooks, the city scene, its panels and a HUD group. Nothing is exported, so an importer
 * gets these side effects and the type declarations, not values. The logic classes and the scene
 * load together with this module, while the panels come from a dynamic import and are named here
 * by strings. The results of two registration calls also feed the interfaces at the end, which
 * ties those types to the entries made here.
 */
import type { BuildCell } from './city/BuildCell';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { ResConfig } from '../core/ResConfig';
import { SceneType } from '../core/SceneType';
import { hudGroups } from '../ui/framework/hudGroups';
import { addPanels } from '../ui/framework/addPanels';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { BuildData } from './BuildData';
import { BuildQueue } from './BuildQueue';
import { HomeScene } from './city/HomeScene';
import { ManorLogic } from './ManorLogic';
import {
  BuildCreateListWindowData,
  BuildUpLevelCDWindowData,
  HomeBuildInfoParam,
  HomeBuildUpLevelDialogData,
  ResourceAutoUse,
  ResourceNeed,
  TechTreeData,
  TechUplevelData,
  WarehouseData,
} from './panelRecords';
import { TaxesLogic } from './taxes/TaxesLogic';
import { TechLogic } from './tech/TechLogic';

/**
 * The scene and several panels hold this same array, so changing it in place would change the list
 * for all of them. Panels that need more spread it into a new array: the warehouse gets these
 * seven names and its own as the eighth.
 */
const CITY = ['Common', 'MainInterface', 'Home', 'BuildSkin1', 'BuildSkin2', 'BuildSkin3', 'UIAni'];
const { MAINUI, PANELLAYER, POPUPLAYER } = PanelManageLayer;

/**
 * Used below only through `typeof`: `FeatureClasses` derives from the type of this constant, so
 * the set of classes is written down once.
 */
const classes = provide({ BuildData, TaxesLogic, TechLogic });

// Each key names a request, and its value is the method that takes the reply. Requests can share a
// method: `recvTech` serves four of them, so a change to it must suit all four. The methods are
// passed as bare references, which do not carry their class along as `this`.
addHandlers({
  ProtoManor_ManorGetManorInfoReq: ManorLogic.recvGetManorInfo,
  ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq: ManorLogic.recvUplevelBuild,
  ProtoManor_ManorImmediateBuildOrUpGradeBuildReq: ManorLogic.recvTimelyUplevelBuild,
  ProtoManor_ManorSpeedBuildUpgradeReq: ManorLogic.recvManorBuyItemAndUseItemResp,
  ProtoManor_ManorBuyItemAndUseItemReq: ManorLogic.recvManorBuyItemAndUseItemResp,
  ProtoManor_ManorGetOneBuildInfoReq: ManorLogic.recvgetOneBuildInfo,
  ProtoManor_ManorRemoveBuildReq: ManorLogic.recvManorRemoveBuildResp,
  ProtoManor_ManorAcqSilverFoodAndResourcesReq: ManorLogic.recvManorAcqSilverFoodAndResourcesResp,
  ProtoManor_ManorUpGradeLineReq: ManorLogic.recvLineNum,
  ProtoManor_ManorUpGradeProsperityReq: ManorLogic.recvBoomLevelup,
  ProtoManor_ManorUpGradeManorLvReq: ManorLogic.recvManorUpGradeManorLv,
  ProtoManor_ManorAutoMaticSucceedReq: ManorLogic.recvManorAutoMaticSucceedResp,
  ProtoPlayer_PlayerLevyInfoReq: TaxesLogic.recvGetInfo,
  ProtoPlayer_PlayerLevySilverFoodReq: TaxesLogic.recvLevySilver,
  ProtoManor_ManorGetTechInfoReq: TechLogic.recvTechGetInfo,
  ProtoManor_ManorGetOneTechInfoReq: TechLogic.recvTech,
  ProtoManor_ManorTechUpgradeReq: TechLogic.recvTech,
  ProtoManor_ManorImmediateTechUpgradeReq: TechLogic.recvTech,
  ProtoManor_ManorSpeedTechUpgradeReq: TechLogic.recvTech,
});
// The arrow function puts off reading `BuildData.instance` until it is called. The other three
// entries are the classes themselves.
addHooks({ BuildData: () => BuildData.instance, ManorLogic, TaxesLogic, TechLogic });

/** Parts of the city's background picture, from left to right. */
const PICTURE_PARTS = [1, 2, 3, 4];
QF_SceneManage.initSceneObject.push({
  ID: SceneType.HOME,
  _class: HomeScene,
  name: 'HomeScene',
  resName: CITY,
  // Being a function, this reads the skin at each call and not once at import, so a call after a
  // change of skin uses the new one. It yields four images, for parts 1 to 4.
  files: () =>
    PICTURE_PARTS.map((part) => ({ url: ResConfig.getHomeBgUrl(BuildData.instance.m_nSkinID, part), type: 'image' })),
});
/**
 * The import runs only when the arrow function is called. `_class` is a string for that reason: a
 * reference to the class itself would need a static import, which would load the panels with this
 * module.
 */
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.HOME_MAP, _class: 'HomeMap', resName: CITY, parentID: MAINUI, addChildMin: true },
  {
    name: PanelManageIdx.BUILD_UPLEVEL_DLG,
    _class: 'HomeBuildUpLevelDialog',
    resName: CITY,
    parentID: POPUPLAYER,
    // Each call makes a new record instead of handing out a shared one. The other `record`
    // functions below do the same.
    record: () => new HomeBuildUpLevelDialogData(),
  },
  {
    name: PanelManageIdx.BUILD_CREATE_LIST_WND,
    _class: 'BuildCreateListWindow',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new BuildCreateListWindowData(),
  },
  {
    name: PanelManageIdx.BUILD_AUTO_CREATE_RESULT,
    _class: 'BuildAuotCreateResult',
    resName: ['Common'],
    parentID: POPUPLAYER,
    functionID: FunctionManageIdx.HOME_BUILD_AUTO_CREATE_RESULT,
  },
  {
    name: PanelManageIdx.BUILD_UPLEVEL_CD_WND,
    _class: 'BuildUpLevelCDWindow',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new BuildUpLevelCDWindowData(),
  },
  { name: PanelManageIdx.BUILDQUEUElST, _class: 'BuildQueueLst', resName: CITY, parentID: POPUPLAYER },
  { name: PanelManageIdx.HOME_BOOM, _class: 'HomeBoom', resName: CITY, parentID: POPUPLAYER },
  {
    name: PanelManageIdx.WAREHOUSE_DLG,
    _class: 'Warehouse',
    resName: [...CITY, 'Warehouse'],
    parentID: PANELLAYER,
    record: () => new WarehouseData(),
  },
  {
    name: PanelManageIdx.BUILD_RESOURCE_ADD_WND,
    _class: 'BuildResourceAddWindow',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new ResourceNeed(),
  },
  {
    name: PanelManageIdx.BUILD_RESOURCE_AUTO_ADD_WND,
    _class: 'BuildResourceAutoAddWindow',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new ResourceAutoUse(),
  },
  {
    name: PanelManageIdx.TECH_DLG,
    _class: 'Tech',
    resName: [...CITY, 'Tech'],
    parentID: PANELLAYER,
    record: () => new TechTreeData(),
  },
  {
    name: PanelManageIdx.TECH_UPLEVEL_WND,
    _class: 'TechUplevel',
    resName: [...CITY, 'Tech'],
    parentID: POPUPLAYER,
    record: () => new TechUplevelData(),
  },
  {
    name: PanelManageIdx.BUILD_INFO_DLG,
    _class: 'HomeBuildInfoDialog',
    resName: CITY,
    parentID: PANELLAYER,
    record: () => new HomeBuildInfoParam(),
  },
  {
    name: PanelManageIdx.CHANGE_SKIN_DLG,
    _class: 'ChangeSkin',
    resName: ['Common', 'ChangeSkin'],
    parentID: PANELLAYER,
  },
  {
    name: PanelManageIdx.TAXES_DLG,
    _class: 'Taxes',
    resName: [...CITY, 'Taxes'],
    parentID: PANELLAYER,
    functionID: FunctionManageIdx.HOME_TAXES,
  },
  { name: PanelManageIdx.TERRITORY_LEVEL_UP, _class: 'TerritoryLevelup', resName: CITY, parentID: POPUPLAYER },
);
hudGroups.gro_build_queue = BuildQueue;

/**
 * Merges into the interfaces of that module. Each event maps to a tuple with its arguments in
 * order.
 */
declare module '../core/features' {
  interface EventData {
    [GameEventType.BOOM_UPDATE]: [changed?: { landID: number }];
    [GameEventType.BUILD_CLICK]: [landID: number];
    [GameEventType.BUILD_CLOSE_MENU]: [landID: number];
    [GameEventType.BUILD_DELAY_OPEN_MENU]: [landID: number];
    /**
     * Here `landID` is a string, unlike in the other events, so it must be converted before a
     * strict comparison with a plot number: '12' === 12 is false.
     */
    [GameEventType.BUILD_HARVEST]: [harvest: { landID: string; value: string; crit: string; time: string }];
    [GameEventType.BUILD_LAND_UNLOCK]: [cell: BuildCell];
    [GameEventType.BUILD_LOCK_TIP]: [place: { landID: number; unlockLevel: number }];
    [GameEventType.BUILD_OPEN]: [buildID: number | string];
    [GameEventType.BUILD_OPEN_FLASH]: [buildID: number | string];
    [GameEventType.BUILD_OPEN_BUILD_UPLEVEL]: [landID: number];
    [GameEventType.BUILD_OPEN_MENU]: [landID: number];
    [GameEventType.BUILD_REMOVE]: [changed: { landID: number }];
    /**
     * Takes a building id, whereas `BUILD_SEE_BUILD_LAND` takes a plot number. Both are plain
     * numbers, so the compiler does not notice a mix-up.
     */
    [GameEventType.BUILD_SEE_BUILD]: [buildID: number];
    [GameEventType.BUILD_SEE_BUILD_NOTIME]: [buildID: number];
    [GameEventType.BUILD_SEE_BUILD_LAND]: [landID: number];
    [GameEventType.BUILD_SEE_BUILD_OPEN]: [landID: number, flash?: string, open?: boolean, harvest?: boolean];
    [GameEventType.BUILD_TOUCH_ENABLED]: [isEnabled: boolean];
    /**
     * Both the argument and its `landID` may be absent, so a listener cannot count on learning
     * which plot changed.
     */
    [GameEventType.BUILD_UPDATE]: [changed?: { landID?: number }];
    [GameEventType.HOME_MAP_MOVE]: [moving: boolean];
    [GameEventType.BUILD_UPLEVEL]: [changed: { landID: number }];
    /** Result of a levy, as in the server's reply. */
    [GameEventType.TAXES_UPDATE]: [levy: { type: string; value: string; crit: number }];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
  interface PanelTypes extends TypesOf<typeof panels> {}
}
