import { byDefault } from '../core/handlers';

// Replies to requests that no feature of this server answers.

// Two requests that need no data: log entries of the client, and a ranking that no window shows.
byDefault('ProtoPlayer_PlayerLogReq', () => {});
byDefault('ProtoFaction_FactionTaskGetCityWarReq', () => {});

byDefault('ProtoCityPos_CityPosKingGiftReq', () => ({ infos: '{}' }));
