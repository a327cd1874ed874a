import { addHandlers, addHooks } from '../core/features';
import { PlayerGroupsData } from './PlayerGroupsData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';

addHandlers({ ProtoGroups_GroupsGetAllGroupsReq: PlayerGroupsLogic.recvGroupsGetAllGroupsResp });
addHooks({ PlayerGroupsData, PlayerGroupsLogic });
