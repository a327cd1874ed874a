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
      { own: 900_000, other: 1_284_910, barMaximum: 2_184_910, title: 1012011 },
      { own: 14, other: 9, barMaximum: 14, title: 1012012, valueText: 1012001 },
      { own: 8, other: 8, barMaximum: 12, title: 1012013, valueText: 1012002 },
    ];
    return { param: '42' };
  },
};
