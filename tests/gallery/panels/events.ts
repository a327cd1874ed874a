import { EscortClasee } from '../../../src/events/EscortClasee';
import { EscortData } from '../../../src/events/EscortData';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { heroes } from './heroes';

const INFO = decode('ProtoEscort.EscortBaseInfo', new Uint8Array());
const LINE = decode('ProtoEscort.EscortEventLog', new Uint8Array());

/** A cart on the road, one to unload, two of others, and what happened to them. */
function escorts(): void {
  heroes();
  const data = EscortData.inst;
  const now = Math.max(CharData.time, 100);
  const baseInfo = { ...INFO, escortNum: 2, kidnapEscortNum: 1, escortQuality: 3, escortExp: 30, escortRewardStr: '5' };
  data.setEscortBaseInfo({ baseInfo });
  data.escortTime = [0, 850_000, 1_024_000, 1_706_000, 2_104_000, 2_427_000];
  const cart = (uid: number, escortQuality: number, minutes: number, more: object) =>
    new EscortClasee(
      Object.assign(decode('ProtoEscort.EscortMarchInfo', new Uint8Array()), {
        ...{ escortUid: BigInt(uid), escortQuality, rewardRate: 1.1, timeRewardRate: 1, power: 148_000n },
        estimateTime: BigInt(Math.round((now + 60 * minutes) * 1000)),
        rewardTime: BigInt(Math.round((now + 60 * minutes) * 1000)),
        ...more,
      }),
    );
  data.MyEscortRouteMap.set(1, cart(1, 5, 22, { kidnapEscortNum: 1 })).set(2, cart(2, 3, -1, {}));
  data.AllEscortRouteMap.set(3, cart(3, 4, 12, { playerName: 'Branerbert' })).set(
    4,
    cart(4, 2, 7, { playerName: 'Edador', kidnapEscortNum: 2 }),
  );
  data.AllEscortLog = [
    { ...LINE, languageId: 1128101, battleResult: 1, content: 'Edador,3:10002:1000;3:20077:2' },
    { ...LINE, languageId: 1128103, content: 'Branerbert,3:10002:3600' },
  ];
}

const onTab = (tab: number) => () => {
  escorts();
  return { tab };
};

export const panels: PanelSamples = {
  AC_EVENT: escorts,
  EVENT_ESCORT: onTab(1),
  'EVENT_ESCORT.raid': onTab(2),
  'EVENT_ESCORT.log': onTab(3),
  ESCORT_CREATE_TEAM: escorts,
};
