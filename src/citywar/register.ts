import { addHandlers, addHooks } from '../core/features';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

addHandlers({
  ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsReq,
  ProtoGroups_GroupsUpdateGroupsReq: PlayerGroupsLogic.recvGroupsUpdateGroupsReq,
  ProtoGroups_GroupsAddGroupReq: PlayerGroupsLogic.recvGroupsAddGroupReq,
  ProtoGroups_GroupsDismissGroupsReq: PlayerGroupsLogic.recvGroupsDismissGroupsReq,
  ProtoGroups_GroupsGetHeroInfoReq: PlayerGroupsLogic.recvGroupsGetHeroInfo,
  ProtoGroups_GroupsUpdateShowPhantomBodyReq: PlayerGroupsLogic.recvUpdatePhantomId,
});
addHooks({ PlayerGroupsData, PlayerGroupsLogic });
