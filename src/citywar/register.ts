import type { Messages } from '../proto/gen/messages';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import type { GameEventType } from '../core/GameEventType';
import { addHandlers, addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { addPanels } from '../ui/framework/addPanels';
import { CommonGroupDispatchParam } from './CommonGroupDispatchParam';
import { MainForceParam } from './MainForceParam';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';

const classes = provide({ CityWarLogic });

addHandlers({
  ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsReq,
  ProtoGroups_GroupsUpdateGroupsReq: PlayerGroupsLogic.recvGroupsUpdateGroupsReq,
  ProtoGroups_GroupsAddGroupReq: PlayerGroupsLogic.recvGroupsAddGroupReq,
  ProtoGroups_GroupsDismissGroupsReq: PlayerGroupsLogic.recvGroupsDismissGroupsReq,
  ProtoGroups_GroupsResetGroupsStatusReq: PlayerGroupsLogic.recvGroupsStatusResp,
  ProtoGroups_GroupsMaxTimesReq: PlayerGroupsLogic.recvMaxTimesResp,
  ProtoGroups_GroupsGetHeroInfoReq: PlayerGroupsLogic.recvGroupsGetHeroInfo,
  ProtoGroups_GroupsUpdateShowPhantomBodyReq: PlayerGroupsLogic.recvUpdatePhantomId,
  ProtoGroups_GroupsSetBackReq: PlayerGroupsLogic.recvRecallCityWarIng,
  ProtoGroups_GroupsCityDefNumCheckReq: PlayerGroupsLogic.recvCityDefNumCheck,
  ProtoGroups_GroupsAutoCitySetReq: PlayerGroupsLogic.recvAutoCitySetResp,
  ProtoGroups_GroupsAutoQHSetReq: PlayerGroupsLogic.recvAutoCitySetResp,
  ProtoGroups_GroupsCancelAutoGroupsReq: PlayerGroupsLogic.recvCancelAutoGroupsResp,
  ProtoGroups_GroupsRecallQHMarchReq: PlayerGroupsLogic.recvRecallQHMarchResp,
  ProtoGroups_GroupsReceiveAutoGroupAwardReq: PlayerGroupsLogic.recvReceiveAutoGroupAwardResp,
  ProtoGroups_GroupsUpdateAutoInfoReq: PlayerGroupsLogic.recvUpdateAutoInfoResp,
  ProtoGroups_GroupsAddAutoLogReq: PlayerGroupsLogic.recvAddAutoLogResp,
  ProtoCityWar_CityWarGetPlayerDispatchGroupReq: CityWarLogic.recvPlayerDispatchGroup,
  ProtoCityWar_CityWarRetreatSingleGroupReq: CityWarLogic.retreatSingleGroupResp,
});
addHooks({ PlayerGroupsData, PlayerGroupsLogic });

const { PANELLAYER, POPUPLAYER } = PanelManageLayer;
const panels = addPanels(
  () => import('./panels'),
  {
    name: PanelManageIdx.FORCE_MAIN,
    _class: 'MainForce',
    resName: ['Force', 'Common', 'Head'],
    parentID: PANELLAYER,
    record: () => new MainForceParam(),
  },
  {
    name: PanelManageIdx.COMMON_GROUP_DISPATCH,
    _class: 'CommonGroupDispatch',
    resName: ['Common', 'Head'],
    parentID: POPUPLAYER,
    record: () => new CommonGroupDispatchParam(),
  },
);

declare module '../core/features' {
  interface EventData {
    [GameEventType.GROUPS_UPDATA]: [group: PlayerGroupsItemData, before: Messages['ProtoGroups.PlayerGroups']];
  }
  interface FeatureClasses extends Provided<typeof classes> {}
  interface RecordOfPanel extends RecordsOf<typeof panels> {}
}
