import { sendAlarms } from './alarms';
import { WAR_MAPS } from './land';
import './warriors';
import { runDueSteps } from './marchSteps';
import { runWar } from './war';
import { nextStart } from './warSchedule';
import { isWarOn, phases, warOf } from './warState';
import { FINAL_STAGE } from '../core/warCalendar';
import { handlerOf, on } from '../core/handlers';
import { everySecond } from '../core/seconds';
import { sendScores } from './warScores';
import { ownWar } from './kingWarPlace';
import './kingWarMap';
import './kingWarTeams';
import './kingWarScores';

// The king war as a whole: its clock, its times and its notices. `war` has the steps of the war, `kingWarGroups` says
// who takes part, and `kingWarMap`, `kingWarTeams` and `kingWarScores` answer the players on its maps.

/** `noticeType` of the events that clients show in the ticker of the king war. */
const TICKER_NOTICES = 4;

everySecond((server) => {
  runWar(server);
  for (const map of WAR_MAPS) {
    runDueSteps(server, map);
    sendAlarms(server, map);
  }
  sendScores(server);
});

/** The times of the current war, or else of the next one. */
on('ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq', (_request, { server }) => {
  const { start, stage = FINAL_STAGE } = isWarOn(server) ? warOf(server) : { start: nextStart(server) };
  return { startTime: start, endTime: phases({ start }).mapCloses, showTime: start, stage };
});

/** The notices of the current war. */
on('ProtoChat_ChatGetChatPushNoticeInfoReq', ({ noticeType }, context) => ({
  notices: noticeType === TICKER_NOTICES ? (ownWar(context).notices ?? []) : [],
}));

/** Requests that have a second name for the war of four servers. Both names use the same handler. */
const SHARED_REQUESTS = [
  'GetAreaQinHuangTreasureInfo',
  'GetCollectResourceInfo',
  'GetWildMonsterInfo',
  'GetSpaceInfo',
  'GetStartAreaInfo',
  'GetAllMarchRouteInfo',
  'GetFactionKingActivityInfo',
  'GetFactionKingAreaFogInfo',
  'GetMarchInfo',
  'GetMarchDeadCoordinate',
  'ScoreInfo',
  'MarchSetOff',
  'SpeedMarching',
  'RecallMarch',
  'Ambush',
  'RemoveAmbush',
  'ExitFactionKing',
] as const;
for (const name of SHARED_REQUESTS)
  on(`ProtoCrossFactionKing_CrossFactionKing${name}Req`, handlerOf(`ProtoFactionKing_FactionKing${name}Req`) as never);
