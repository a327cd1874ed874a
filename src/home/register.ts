import { addHandlers, addHooks } from '../core/features';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { PanelManage } from '../ui/framework/PanelManage';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { BuildCreateListWindow } from './BuildCreateListWindow';
import { BuildData } from './BuildData';
import { HomeBuildUpLevelDialog } from './HomeBuildUpLevelDialog';
import { HomeMap } from './HomeMap';
import { HomeScene } from './HomeScene';
import { ManorLogic } from './ManorLogic';
import { BuildCreateListWindowData, HomeBuildUpLevelDialogData } from './panelRecords';

const CITY = ['Common', 'MainInterface', 'Home', 'BuildSkin1', 'UIAni'];
const { MAINUI, POPUPLAYER } = PanelManageLayer;

Object.assign(ManageBasis.classes, { BuildData });

addHandlers({
  ProtoManor_ManorGetManorInfoReq: ManorLogic.recvGetManorInfo,
  ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq: ManorLogic.recvUplevelBuild,
  ProtoManor_ManorImmediateBuildOrUpGradeBuildReq: ManorLogic.recvTimelyUplevelBuild,
  ProtoManor_ManorSpeedBuildUpgradeReq: ManorLogic.recvManorBuyItemAndUseItemResp,
  ProtoManor_ManorGetOneBuildInfoReq: ManorLogic.recvgetOneBuildInfo,
  ProtoManor_ManorRemoveBuildReq: ManorLogic.recvManorRemoveBuildResp,
  ProtoManor_ManorAcqSilverFoodAndResourcesReq: ManorLogic.recvManorAcqSilverFoodAndResourcesResp,
  ProtoManor_ManorUpGradeLineReq: ManorLogic.recvLineNum,
  ProtoManor_ManorUpGradeProsperityReq: ManorLogic.recvBoomLevelup,
  ProtoManor_ManorAutoMaticSucceedReq: ManorLogic.recvManorAutoMaticSucceedResp,
});
addHooks({ BuildData: () => BuildData.instance, ManorLogic });

QF_SceneManage.initSceneObject.push({ ID: SceneType.HOME, _class: HomeScene, name: 'HomeScene', resName: CITY });
PanelManage.initPanelObject.push(
  {
    name: PanelManageIdx.HOME_MAP,
    className: 'HomeMap',
    _class: HomeMap,
    resName: CITY,
    parentID: MAINUI,
    addChildMin: true,
  },
  {
    name: PanelManageIdx.BUILD_UPLEVEL_DLG,
    className: 'HomeBuildUpLevelDialog',
    _class: HomeBuildUpLevelDialog,
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new HomeBuildUpLevelDialogData(),
  },
  {
    name: PanelManageIdx.BUILD_CREATE_LIST_WND,
    className: 'BuildCreateListWindow',
    _class: BuildCreateListWindow,
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new BuildCreateListWindowData(),
  },
);
