import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/codec';
import { OtherPlayerDataLogic } from '../../../src/social/OtherPlayerDataLogic';
import type { PanelSamples } from '../panels';

const UID = 21;
const heroes = [1002, 1003, 1006, 1004].map((defId, i) =>
  Object.assign(decode('ProtoHero.HeroInfo', new Uint8Array()), { defId, lv: 40 - 3 * i, star: 5 - i, quality: 4 }),
);

export const panels: PanelSamples = {
  COMMON_PLAYER_INFORMATION: () => {
    OtherPlayerDataLogic.inst.init(
      UID,
      Object.assign(decode('ProtoPlayer.PlayerOtherPlayerInfoResp', new Uint8Array()), {
        name: 'Wei Lan',
        icon: 1002,
        power: 1_284_910n,
        lv: 42,
        vipLv: 3,
        rank: 12,
        fight: 1,
        factionName: 'Wolves of the North',
        mostHeros: heroes,
        serverId: BigInt(CharData.m_nServerID),
      }),
    );
    return { uid: UID };
  },
  PLAYER_CPMPARE: () => {
    const player = (uid: number, fields: object) =>
      Object.assign(decode('ProtoPlayer.PlayerCompareInfo', new Uint8Array()), {
        playerUid: BigInt(uid),
        icon: '1001:0',
        ...fields,
      });
    OtherPlayerDataLogic.selfInfo = player(CharData.playerUid, { name: CharData.charName, power: 900_000n });
    OtherPlayerDataLogic.otherInfo = player(UID, { name: 'Wei Lan', power: 1_284_910n });
    OtherPlayerDataLogic.CompareData = [
      [900_000, 1_284_910, 2_184_910, 1012011, -1, -1],
      [14, 9, 14, 1012012, 1012001, -1],
      [8, 8, 12, 1012013, 1012002, -1],
    ];
    return { param: '42' };
  },
};
