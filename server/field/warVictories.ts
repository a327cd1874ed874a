import { Setting } from '../../src/core/settings';
import { cellAt } from '../../src/fieldmap/grid';
import { victoryWorth } from '../contests/victories';
import type { GameServer } from '../core/GameServer';
import { numberSetting } from '../core/tables';
import { type March, placeAt } from './March';
import { sendToWatchers } from './fieldWatchers';
import { marchesOn } from './marches';
import { WarNotice, announce } from './warNews';
import { addPoints, POINTS } from './warScores';
import { changeWar } from './warState';

// What the victory of one team over another brings in the king war.

/** Id in `NOTICE` of the message that a team has won many fights. All players who have the map open receive it. */
const MANY_KILLS_NOTICE = 3002;
const KEPT_DEFEATS = 30;

/** The winner gets points, and the grail if the loser had it. All players who have the map open receive the news. */
export function rewardVictory(server: GameServer, loser: March, winner: March): void {
  addPoints(server, winner, 'battleScore', pointsForVictory(server, winner, loser));

  const news = loser.grail ? WarNotice.GRAIL_LOST : WarNotice.BEATEN;
  announce(server, loser.map, news, winner.leader.name, loser.leader.name);
  // A round number of victories of one team, such as every tenth, is also announced.
  const isRoundNumber = winner.kills % numberSetting(Setting.KILLS_MARKED) === 0;
  if (isRoundNumber)
    sendToWatchers(server, [winner.map], 'ProtoChat_ChatPushNoticeReq', {
      noticeId: MANY_KILLS_NOTICE,
      textParams: [winner.leader.name, String(winner.kills)],
    });

  // Clients show the places of the last defeats on the map.
  const { x, y } = placeAt(loser, server.now);
  const war = changeWar(server, loser.map);
  war.fallen = [...(war.fallen ?? []), cellAt(x, y)].slice(-KEPT_DEFEATS);

  // Changed last, because the news say whether the loser had the grail.
  if (loser.grail) [loser.grail, winner.grail] = [false, true];
}

/** Points for a victory over another team. Victories over weak teams, or again over the same player, bring fewer. */
function pointsForVictory(server: GameServer, winner: March, loser: March): number {
  const victories = (changeWar(server, winner.map).victories ??= {});
  const powers = Object.values(marchesOn(server, winner.map)).map(({ power }) => power);
  const medianPower = powers.sort((a, b) => a - b)[(powers.length - 1) >> 1];
  const strength = loser.power / medianPower;
  return Math.round(POINTS.kill * victoryWorth(victories, winner.leader.uid, loser.leader.uid, strength));
}
