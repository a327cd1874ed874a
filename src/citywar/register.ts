import { ManageBasis } from '../core/ManageBasis';
import { addHandlers, addHooks } from '../core/features';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';

const provided = { CityWarLogic };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);

addHandlers({
  ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsReq,
  ProtoGroups_GroupsUpdateGroupsReq: PlayerGroupsLogic.recvGroupsUpdateGroupsReq,
  ProtoGroups_GroupsAddGroupReq: PlayerGroupsLogic.recvGroupsAddGroupReq,
  ProtoGroups_GroupsDismissGroupsReq: PlayerGroupsLogic.recvGroupsDismissGroupsReq,
  ProtoGroups_GroupsGetHeroInfoReq: PlayerGroupsLogic.recvGroupsGetHeroInfo,
  ProtoGroups_GroupsUpdateShowPhantomBodyReq: PlayerGroupsLogic.recvUpdatePhantomId,
});
addHooks({ PlayerGroupsData, PlayerGroupsLogic });
