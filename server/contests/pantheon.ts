import { payRankPrize } from '../social/rankPrizes';
import { DAY, HOUR } from '../../src/core/day';
import { Text } from '../../src/core/texts';
import { nextWeek, seasonNumber, weekStart } from '../core/weekly';
import { sellOnlyIf } from '../modes/attempts';
import { payBack } from '../modes/attemptSales';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { nextDay } from '../core/daily';
import { portraitOf, lendFrame } from '../player/frames';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { isComputerPlayer } from '../core/uids';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { existingRow } from '../core/tables';
import { saveTeam, teamsOf } from '../heroes/teams';
import { powerOf } from '../heroes/heroPower';
import {
  FIRST_SCORE,
  freshTemples,
  seasonOf,
  openTemple,
  isEnded,
  mayEnter,
  ranking,
  setScore,
  visitorOf,
  rankRows,
  BATTLE,
} from './temples';
import { heroesFor, teamInfo, needAdmitted } from './templeTeams';
import { POINTS_FOR_VICTORY, POINTS_FOR_DEFEAT } from './templeBattles';

// The pantheon: a season of one week with several temples, which are contests with their own rankings and rules for
// teams. Each day another temple is open.
//
// The course of a day: a player saves a team that the temple admits, gets an opponent and fights him for points. When
// the temple closes in the evening, `settleTemple` pays the prizes, and players can worship the winner.

/**
 * Computer players are divided into this many groups. Each temple (a contest with its own ranking) is visited by only
 * one group.
 */
const COMPUTER_PLAYER_GROUPS = 8;
const WORSHIP_REWARD = '3:10029:20,3:10002:5000';
const FRAME_DAYS = 7;

sellOnlyIf(BATTLE, ({ server }) => need(!isEnded(server, openTemple(server)), Text.NOT_OPEN));

// Rankings and teams for clients

on('ProtoTemple_TempleGetTempleSeasonInfoReq', (_request, { server, player }) => ({
  season: seasonNumber(server),
  templeId: openTemple(server),
  worshipTempleIdStr: visitorOf(player, server).worshipped.join(),
  seasonOpenTime: weekStart(server.now) * 1000,
}));

on('ProtoTemple_TempleGetTempleBaseInfoReq', (_request, { server, player }) => ({
  templeId: openTemple(server),
  heroUidStr: teamsOf(player)[BATTLE] ?? '',
  worshipTempleIdStr: visitorOf(player, server).worshipped.join(),
  worshipTempleIdNumStr: seasonOf(server)
    .temples.map(({ worships }, i) => `${i + 1}:${worships}`)
    .join(),
}));

on('ProtoTemple_TempleGetTempleRankInfoReq', (_request, { server }) => ({ infos: rankRows(server) }));

on('ProtoTemple_TempleGetTempleEmbattleInfoReq', ({ templeId, playerUid }, { server }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  const team = heroesFor(other, templeId);
  return {
    playerUid: other.uid,
    playerLv: attributesOf(other)[LEVEL],
    icon: portraitOf(other, server.now),
    name: profileOf(other).name,
    power: powerOf(other, team),
    info: teamInfo(team),
    factionUid: legionOf({ server, player: other })?.uid ?? 0,
  };
});

// Teams, and worship of the winners

on('ProtoTemple_TempleEmbattleReq', ({ heroUidStr }, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  needAdmitted(context.player, heroUidStr, openTemple(context.server));
  saveTeam(context, BATTLE, heroUidStr);
  return {};
});

/** Worships the winner of a temple that has closed. This brings a reward once a season for each temple. */
on('ProtoTemple_TempleWorshipReq', ({ templeId }, context) => {
  const { server, player } = context;
  const visitor = visitorOf(player, server);
  const temple = seasonOf(server).temples[templeId - 1];
  need(mayEnter(player) && temple && templeId <= openTemple(server) && isEnded(server, templeId));
  need(!visitor.worshipped.includes(templeId) && ranking(server, templeId).length);
  visitor.worshipped.push(templeId);
  temple.worships++;
  give(context, WORSHIP_REWARD);
  return { rewardStr: WORSHIP_REWARD };
});

on('ProtoTemple_TemplePlayerExistTempleReq', () => ({}));

// Computer players

addHabit(4 * HOUR, (computerPlayer, { server, now, random }) => {
  const temple = openTemple({ now });
  const visitsTemple = (computerPlayer.uid + temple) % COMPUTER_PLAYER_GROUPS === 0;
  // After a stop of the server, computer players act for the missed time, with the past time as `now`. Skip battles of
  // the last season, whose rewards are already paid.
  const isThisSeason = weekStart(now) >= weekStart(server.now);
  if (!mayEnter(computerPlayer) || !visitsTemple || !isThisSeason) return;
  const templeState = seasonOf(server).temples[temple - 1];
  if (isEnded({ now }, temple)) {
    templeState.worships++;
    return;
  }
  const opponent = anyComputerPlayer(server, random) ?? computerPlayer;
  const { [POWER]: ownPower } = attributesOf(computerPlayer);
  const isWon = random() * (ownPower + attributesOf(opponent)[POWER]) < ownPower;
  const scoreBefore = templeState.scores[computerPlayer.uid] ?? FIRST_SCORE;
  const points = (isWon ? POINTS_FOR_VICTORY : -POINTS_FOR_DEFEAT) + Math.floor(random() * 9);
  setScore({ now }, templeState, computerPlayer.uid, scoreBefore + points);
});

// End of a temple and of a season

function settleEnded(server: GameServer): void {
  seasonOf(server).temples.forEach((temple, i) => {
    if (temple.isSettled || !isEnded(server, i + 1)) return;
    temple.isSettled = true;
    settleTemple(server, i + 1);
    payBack({ server }, BATTLE);
  });
}

everySecond(settleEnded);
// If the server is stopped when a temple closes, settle it at the end of that day: the buyers of attempts, who get
// refunds, are known only until then.
onPeriodEnd('temples', ({ now }) => nextDay(now), settleEnded);
onPeriodEnd('pantheon', nextWeek, (server) => {
  settleEnded(server);
  seasonOf(server).temples = freshTemples();
});

/** Pays the prizes of a temple that has closed. The best player may also use the temple's portrait frame for a week. */
function settleTemple(server: GameServer, temple: number): void {
  const { rankType, headFrame, name } = existingRow('PANTHEON', temple);
  const places = ranking(server, temple);
  places.forEach(([uid], i) => payRankPrize(server, uid, rankType, name, i + 1));
  const winner = places.length && !isComputerPlayer(places[0][0]) && server.playerByUid(places[0][0]);
  if (winner) changePlayer(server, winner, (context) => lendFrame(context, headFrame, server.now + FRAME_DAYS * DAY));
}
