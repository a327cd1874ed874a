import { byDefault } from '../handlers';
import { refuse } from '../Refusal';

// Answers whose fields the client reads before their features exist on this server.

byDefault('ProtoCityPos_CityPosKingGiftReq', () => ({ infos: '{}' }));
byDefault('ProtoMission_KingMissionComReq', () => ({ rwdStr: '{}' }));
byDefault('ProtoCityPos_CityPosCommonReq', ({ type }) => ({ type, playerInfo: {} }));
// An empty list would mean that the player has just left his legion.
byDefault('ProtoFaction_FactionGetMemberReq', () => refuse(0));
