import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { on } from '../core/handlers';
import { type Crusade, JOINED, crusadesOf, needCrusade } from './crusadeRecords';
import { playerNameOf } from './legionList';
import { onGreeting, sendToLegion } from './legionMessages';
import { type Legion, legionByUid, membershipOf } from './legions';

// What clients receive of the crusades of a legion.

// Sent to members at each login, and when they join the legion.
onGreeting((context, legion) =>
  context.push('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', crusadeList(context, legion)),
);

on('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', (_request, context) => {
  const legion = legionByUid(context.server, membershipOf(context.player).legion);
  return legion ? crusadeList(context, legion) : {};
});

export function sendCrusade(server: GameServer, legion: Legion, crusade: Crusade): void {
  sendToLegion(server, legion, (context) =>
    context.push('ProtoFactionCrusadeCity_CrusadeUpdateReq', {
      crusadeCityInfo: crusadeInfo(server, context.player, crusade),
    }),
  );
}

/** The members who take part in a crusade, the log of its battle and what each member has done there. */
on('ProtoFactionCrusadeCity_CrusadeGetDetailReq', ({ crusadeCityUid }, context) => {
  const { server, player } = context;
  const [, crusade] = needCrusade(context, crusadeCityUid);
  const fieldsOf = (uid: number | string) => ({
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    playerUid: BigInt(uid),
    playerName: playerNameOf(server, Number(uid)),
  });
  return {
    crusadeCityInfos: crusadeInfo(server, player, crusade),
    responseCrusadeInfo: Object.entries(crusade.answers)
      .filter(([uid, { status }]) => status === JOINED && Number(uid) !== crusade.leader)
      .map(([uid, { time }]) => ({ ...fieldsOf(uid), responseTime: time })),
    crusadeCityBattleInfo: crusade.log.map((entry) => ({
      ...fieldsOf(entry.player),
      languageId: entry.text,
      armyName: entry.army,
      armyNum: entry.count,
      battleTime: entry.time,
    })),
    crusadeCityBattleResultInfo: Object.entries(crusade.results).map(([uid, { kills, revivals }]) => ({
      ...fieldsOf(uid),
      killArmyNum: kills,
      reviveTimes: revivals,
    })),
  };
});

export const crusadeList = ({ server, player }: Context, legion: Legion) => ({
  crusadeCityInfos: crusadesOf(server, legion).all.map((crusade) => crusadeInfo(server, player, crusade)),
  firstCityIds: firstsOf(player),
});

/** The plan and the result of a crusade (attack on a city at a fixed hour), with the player's own answer. */
function crusadeInfo(server: GameServer, player: Player, crusade: Crusade) {
  return {
    crusadeCityUid: crusade.uid,
    cityId: crusade.city,
    startTime: crusade.start,
    createTime: crusade.created,
    slogan: crusade.slogan,
    responseNum: Object.values(crusade.answers).filter(({ status }) => status === JOINED).length,
    responseStatus: crusade.answers[player.uid]?.status ?? 0,
    crusadeResult: Number(crusade.won),
    battleEndTime: crusade.ended,
    callCollTime: crusade.called,
    factionJobId: crusade.job,
    playerName: playerNameOf(server, crusade.leader),
  };
}

/** Ids of the cities for whose first conquest the player has received the reward. */
export const firstsOf = (player: Player) => player.slice('crusades', () => ({ firsts: [] as number[] })).firsts;
