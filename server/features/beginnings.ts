import { on, onLogin } from '../handlers';

// Answers that the client reads fields of before their features exist on this server.
// A feature that brings its own answer takes the line out of here.

on('ProtoPropertyS_PropertySGetInfoReq', () => ({ propertySInfo: { totalAttr: {} } }));
on('ProtoManor_ManorGetManorInfoReq', () => ({ totalManorLineNum: 1, playerManorList: {} }));
on('ProtoMission_MissionUpdateDayMissReq', () => ({ dayMiss: {} }));
on('ProtoCityPos_CityPosKingGiftReq', () => ({ infos: '{}' }));
on('ProtoMission_KingMissionComReq', () => ({ rwdStr: '{}' }));
on('ProtoCityPos_CityPosCommonReq', () => ({ playerInfo: {} }));
on('ProtoFaction_FactionGetMemberReq', (_request, context) => context.refuse(0));

onLogin((context) => context.push('ProtoFaction_FactionGetAllCityInfoReq', { citys: [] }));
