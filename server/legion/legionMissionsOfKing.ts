import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { courtOf } from '../court/court';
import { gameDay, nextDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { everyLegion, leaderOf, legionByUid, legionOf } from './legions';
import { onLegionInfo } from './legionMessages';
import { need } from '../core/Refusal';
import { existingRow, numberSetting } from '../core/tables';
import { sendLegionInfo } from './legion';
import { FOR_ALL } from './missionChoice';
import { currentMissions, doubledMissions, ratioOf, missionList, sendMissions } from './legionMissions';

// Each day the king can double the reward of some missions that all legions have.

/** Today's missions for all legions. */
on('ProtoFaction_FactionGetPublicMissionReq', (_request, context) => {
  const { server } = context;
  // These missions are the same for all legions: a player without a legion sees those of another one.
  const legion = legionOf(context) ?? everyLegion(server)[0];
  if (!legion) return {};
  const { factionMissions } = missionList(server, legion);
  // Missions that are announced for tomorrow have no uid.
  const todaysMissions = factionMissions.filter(({ type, uid }) => type === FOR_ALL && uid);
  return { factionMissions: todaysMissions.map((mission) => ({ ...mission, refreshTime: nextDay(server.now) })) };
});

/** The king doubles the reward of one of today's missions for all legions. */
on('ProtoFaction_FactionDoubleRewardReq', ({ id: missionId }, context) => {
  const { server, player } = context;
  const kingsLegion = legionByUid(server, courtOf(server).legion);
  const isKing = kingsLegion && leaderOf(kingsLegion) === player.uid;
  need(isKing && isOpen(player, FunctionManageIdx.PALACE_PRIVILEGE), Text.NOT_OPEN);
  const mission = currentMissions(server, kingsLegion).find(({ id }) => id === missionId);
  need(mission && existingRow('FACTION_MISSION', missionId).type === FOR_ALL && ratioOf(server, mission) === 1);
  const today = gameDay(server.now);
  const doubledByDay = doubledMissions(server);
  const doubledToday = (doubledByDay[today] ??= []);
  need(doubledToday.length < numberSetting(Setting.DOUBLED_MISSIONS), Text.NO_ATTEMPT_LEFT);
  doubledToday.push(missionId);
  for (const day of Object.keys(doubledByDay)) if (Number(day) < today - 1) delete doubledByDay[day];
  for (const legion of everyLegion(server)) sendMissions(server, legion);
  sendLegionInfo(server, kingsLegion);
  return {};
});

onLegionInfo(({ server }) => ({ doubleRewardTimes: doubledMissions(server)[gameDay(server.now)]?.length ?? 0 }));
