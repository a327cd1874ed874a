import { addHandlers, addHooks, provide } from '../core/features';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';

const classes = provide({ CityWarLogic });

addHandlers({
  ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsReq,
  ProtoGroups_GroupsUpdateGroupsReq: PlayerGroupsLogic.recvGroupsUpdateGroupsReq,
  ProtoGroups_GroupsAddGroupReq: PlayerGroupsLogic.recvGroupsAddGroupReq,
  ProtoGroups_GroupsDismissGroupsReq: PlayerGroupsLogic.recvGroupsDismissGroupsReq,
  ProtoGroups_GroupsGetHeroInfoReq: PlayerGroupsLogic.recvGroupsGetHeroInfo,
  ProtoGroups_GroupsUpdateShowPhantomBodyReq: PlayerGroupsLogic.recvUpdatePhantomId,
});
addHooks({ PlayerGroupsData, PlayerGroupsLogic });

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
