import { byDefault } from '../core/handlers';

// Answers whose fields the client reads before their features exist on this server.

// Notes for a log, and a ranking that no screen shows.
byDefault('ProtoPlayer_PlayerLogReq', () => {});
byDefault('ProtoFaction_FactionTaskGetCityWarReq', () => {});

byDefault('ProtoCityPos_CityPosKingGiftReq', () => ({ infos: '{}' }));
