import { byDefault } from '../handlers';

// Answers whose fields the client reads before their features exist on this server.

byDefault('ProtoCityPos_CityPosKingGiftReq', () => ({ infos: '{}' }));
