import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { SceneType } from '../core/SceneType';
import { addPanels } from '../ui/framework/addPanels';
import { QF_SceneManage } from '../ui/framework/QF_SceneManage';
import { BuildData } from './BuildData';
import { HomeScene } from './HomeScene';
import { ManorLogic } from './ManorLogic';
import { BuildCreateListWindowData, HomeBuildUpLevelDialogData } from './panelRecords';
import { TaxesLogic } from './TaxesLogic';
import { TechLogic } from './TechLogic';

const CITY = ['Common', 'MainInterface', 'Home', 'BuildSkin1', 'UIAni'];
const { MAINUI, POPUPLAYER } = PanelManageLayer;

const classes = provide({ BuildData, TaxesLogic, TechLogic });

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
const panels = addPanels(
  () => import('./panels'),
  { name: PanelManageIdx.HOME_MAP, _class: 'HomeMap', resName: CITY, parentID: MAINUI, addChildMin: true },
  {
    name: PanelManageIdx.BUILD_UPLEVEL_DLG,
    _class: 'HomeBuildUpLevelDialog',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new HomeBuildUpLevelDialogData(),
  },
  {
    name: PanelManageIdx.BUILD_CREATE_LIST_WND,
    _class: 'BuildCreateListWindow',
    resName: CITY,
    parentID: POPUPLAYER,
    record: () => new BuildCreateListWindowData(),
  },
);

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
