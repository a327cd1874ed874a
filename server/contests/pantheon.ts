import { rankScores } from '../core/ranked';
import { payRankPrize } from '../social/rankPrizes';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MOST_HEROES } from '../../src/core/teamPlaces';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { admits } from '../../src/hero/teams/banRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { closesAt, templeOfDay, TEMPLES } from '../../src/pvp/pantheonRules';
import { addReport } from './climber';
import { powerGap, otherOpponents } from './opponents';
import { alwaysCounts, type Victories, worthOf } from './victories';
import { heroesInTeam } from '../battle/contestants';
import { nextWeek, seasonNumber, weekStart } from '../core/weekly';
import { payBack, sellOnlyIf, useAttempts } from '../modes/attempts';
import { attributesOf, LEVEL, POWER } from '../player/attributes';
import { judgeHero, judgeTeam } from '../battle/bans';
import { keepBattle } from '../battle/battleReports';
import { duelOf, simulateBattle } from '../battle/battles';
import type { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import { portraitOf, lendFrame } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { heroesByPower, type Hero, powerOf, qualityOf } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { anyComputerPlayer, addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row } from '../core/tables';
import { saveTeam, teamsOf } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';

const { COMBAT_TYPE_PANTHEON: BATTLE } = BattleType;
const FIRST_SCORE = 100;
const GAIN = 20;
const LOSS = 8;
const SHOWN = 20;
/** One in so many lords comes to a temple, another one to each. */
const VISITORS = 8;
const NEAREST = 12;
/** Nobody need fight those who are more than twice as strong, or half as strong, while there are others. */
const FAR_APART = Math.log(2);
const WORSHIP = '3:10029:20,3:10002:5000';
const FRAME_DAYS = 7;
const AGAINST_RULES = 700;

interface Temple {
  scores: Record<string, number>;
  /** When each had so many points. */
  since?: Record<string, number>;
  victories?: Victories;
  worships: number;
  isSettled: boolean;
}

interface Season {
  temples: Temple[];
}

const freshTemples = (): Temple[] =>
  Array.from({ length: TEMPLES }, () => ({ scores: {}, worships: 0, isSettled: false }));
const seasonOf = (server: GameServer) => server.world.slice<Season>('pantheon', () => ({ temples: freshTemples() }));

const openTemple = ({ now }: { now: number }) => templeOfDay(weekStart(now), now);
const isEnded = ({ now }: { now: number }, temple: number) =>
  now >= closesAt(weekStart(now), temple, numberSetting(Setting.TEMPLE_CLOSES));
const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_PANTHEON);
sellOnlyIf(BATTLE, ({ server }) => need(!isEnded(server, openTemple(server)), Text.NOT_OPEN));

function ranking(server: GameServer, temple: number) {
  const { scores, since } = seasonOf(server).temples[temple - 1];
  return rankScores(scores, since);
}

function setScore({ now }: { now: number }, temple: Temple, uid: number, score: number): void {
  temple.scores[uid] = Math.max(0, score);
  (temple.since ??= {})[uid] = now;
}

interface Visitor {
  season: number;
  worshipped: number[];
  /** Whom he has been shown to fight next, 0 for nobody. */
  match: number;
  /** The team of his opponent as he has been shown it. */
  theirs?: string;
  /** What the strongest team that he could send was worth at his last fight, by the temple's rule. */
  strengths?: Record<string, number>;
}

/** What a lord has done in the present season. */
function visitor(player: Player, server: GameServer) {
  const number = seasonNumber(server);
  const own = player.slice<Visitor>('pantheon', () => ({ season: 0, worshipped: [], match: 0 }));
  if (own.season !== number) {
    own.season = number;
    own.worshipped = [];
    own.match = 0;
    own.theirs = undefined;
    own.strengths = {};
  }
  return own;
}

// What is shown

function rows(server: GameServer, wanted?: number): Init<Messages['ProtoTemple.TemplePlayerRankInfo']>[] {
  const found = new Map<number, Init<Messages['ProtoTemple.TempleScoreInfo']>[]>();
  for (let temple = 1; temple <= openTemple(server); temple++)
    for (const [i, [uid, score]] of ranking(server, temple).entries()) {
      if (wanted ? uid !== wanted : i >= SHOWN && isComputerPlayer(uid)) continue;
      found.set(uid, [...(found.get(uid) ?? []), { templeId: temple, score, rank: i + 1 }]);
    }
  return [...found].map(([uid, infos]) => {
    const player = server.playerByUid(uid)!;
    return {
      playerUid: uid,
      playerLv: attributesOf(player)[LEVEL],
      icon: portraitOf(player, server.now),
      name: profileOf(player).name,
      factionUid: legionOf({ server, player })?.uid ?? 0,
      infos,
    };
  });
}

const ruleOf = (temple: number) => row('PANTHEON', temple)?.limite ?? '';

const strongestAdmitted = (player: Player, temple: number): Hero[] =>
  heroesByPower(player)
    .map(({ hero }) => hero)
    .filter((hero) => admits(ruleOf(temple), [judgeHero(hero)]))
    .slice(0, MOST_HEROES);

/** The saved team; for those whom the temple would not admit with it, the strongest whom it admits. */
function teamFor(player: Player, temple: number, saved = teamsOf(player)[BATTLE]): string {
  if (saved && admits(ruleOf(temple), judgeTeam(player, saved))) return saved;
  return strongestAdmitted(player, temple)
    .map(({ uid }) => uid)
    .join();
}

const fighters = (player: Player, temple: number) => heroesInTeam(player, teamFor(player, temple));

const teamInfo = (team: Hero[]): Init<Messages['ProtoTemple.TempleEmbattleHeroInfo']>[] =>
  team.map((hero) => ({
    heroId: hero.id,
    heroLv: hero.level,
    heroStar: hero.star,
    armyId: hero.troop,
    heroQuality: qualityOf(hero),
  }));

on('ProtoTemple_TempleGetTempleSeasonInfoReq', (_request, { server, player }) => ({
  season: seasonNumber(server),
  templeId: openTemple(server),
  worshipTempleIdStr: visitor(player, server).worshipped.join(),
  seasonOpenTime: weekStart(server.now) * 1000,
}));

on('ProtoTemple_TempleGetTempleBaseInfoReq', (_request, { server, player }) => ({
  templeId: openTemple(server),
  heroUidStr: teamsOf(player)[BATTLE] ?? '',
  worshipTempleIdStr: visitor(player, server).worshipped.join(),
  worshipTempleIdNumStr: seasonOf(server)
    .temples.map(({ worships }, i) => `${i + 1}:${worships}`)
    .join(),
}));

on('ProtoTemple_TempleGetTempleRankInfoReq', (_request, { server }) => ({ infos: rows(server) }));

on('ProtoTemple_TempleGetTempleEmbattleInfoReq', ({ templeId, playerUid }, { server }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  const team = fighters(other, templeId);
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

// Fights

/** A temple is closed to some heroes. */
const needAdmitted = (player: Player, team: string, temple: number): void =>
  need(admits(ruleOf(temple), judgeTeam(player, team)), AGAINST_RULES);

on('ProtoTemple_TempleEmbattleReq', ({ heroUidStr }, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  needAdmitted(context.player, heroUidStr, openTemple(context.server));
  saveTeam(context, BATTLE, heroUidStr);
  return {};
});

/** What the strongest team that he can send is worth: the saved one may still be changed before the fight. */
const strengthIn = (player: Player, temple: number): number => powerOf(player, strongestAdmitted(player, temple));

/** Somebody with about as many points, if possible as strong. */
function opponentOf(context: Context, temple: number): Player {
  const { server, player } = context;
  const own = seasonOf(server).temples[temple - 1].scores[player.uid] ?? FIRST_SCORE;
  // What he has taken off since his last fight may be back by the next one.
  const strength = Math.max(strengthIn(player, temple), visitor(player, server).strengths?.[ruleOf(temple)] ?? 0);
  const distance = (lord: Player) => powerGap(lord, strength);
  const near = ranking(server, temple)
    .filter(([uid]) => uid !== player.uid)
    .sort(([, a], [, b]) => Math.abs(a - own) - Math.abs(b - own))
    .slice(0, NEAREST)
    .map(([uid]) => server.playerByUid(uid)!);
  const isMatched = near.some((lord) => distance(lord) < FAR_APART);
  const [found] = [...near, ...(isMatched ? [] : otherOpponents(context, strength, mayEnter))].sort(
    (a, b) => distance(a) - distance(b),
  );
  need(found, Text.NO_OPPONENT);
  return found;
}

on('ProtoTemple_TempleMatchBattleTeamReq', (_request, context) => {
  const { server, player, now } = context;
  const temple = openTemple(server);
  need(mayEnter(player) && !isEnded(server, temple) && teamsOf(player)[BATTLE], Text.NOT_OPEN);
  needAdmitted(player, teamsOf(player)[BATTLE], temple);
  const own = visitor(player, server);
  // Whoever turns away finds the same opponent again.
  const other = server.playerByUid(own.match) ?? opponentOf(context, temple);
  own.match = other.uid;
  own.theirs = teamFor(other, temple, own.theirs);
  const team = heroesInTeam(other, own.theirs);
  const today = dailyCountsOf(player, now);
  const showAnimation = !today.templeShow;
  today.templeShow = 1;
  return {
    playerUid: other.uid,
    name: profileOf(other).name,
    score: seasonOf(server).temples[temple - 1].scores[other.uid] ?? FIRST_SCORE,
    icon: portraitOf(other, now),
    info: teamInfo(team),
    power: powerOf(other, team),
    showAnimation,
    factionUid: legionOf({ server, player: other })?.uid ?? 0,
  };
});

on('ProtoTemple_TempleBattleReq', (_request, context) => {
  const { server, player } = context;
  const temple = openTemple(server);
  const own = visitor(player, server);
  const rival = server.playerByUid(own.match);
  need(rival && !isEnded(server, temple), Text.IS_OVER);
  // The team may have been changed since the match.
  needAdmitted(player, teamsOf(player)[BATTLE], temple);
  const sides = [
    { lord: player, team: teamFor(player, temple) },
    { lord: rival, team: teamFor(rival, temple, own.theirs) },
  ];
  const setup = duelOf(player, sides[0].team, rival, sides[1].team, BATTLE, temple);
  useAttempts(context, BATTLE);
  (own.strengths ??= {})[ruleOf(temple)] = strengthIn(player, temple);
  own.match = 0;
  own.theirs = undefined;
  const isWon = simulateBattle(setup).star > 0;
  if (isWon) countChallenge(context, FunctionManageIdx.HOME_PANTHEON);
  const visited = seasonOf(server).temples[temple - 1];
  const { scores } = visited;
  const place = () => ranking(server, temple).findIndex(([uid]) => uid === player.uid) + 1;
  const before = scores[player.uid] ?? FIRST_SCORE;
  const placeBefore = place();
  const [ours, theirs] = sides.map(({ lord, team }) => powerOf(lord, heroesInTeam(lord, team)));
  const strength = theirs / ours;
  const share = () =>
    alwaysCounts(rival.uid, strength) ? 1 : worthOf((visited.victories ??= {}), player.uid, rival.uid, strength);
  // In small worlds he may find nobody else: no victory is in vain.
  const gain = () => Math.max(1, Math.round(GAIN * Math.min(2, Math.max(0.5, strength)) * share()));
  setScore(server, visited, player.uid, before + (isWon ? gain() : -LOSS));
  const reportId = keepBattle(server, setup);
  const report = (one: Player, other: Player, attacked: boolean, change: number) =>
    addReport(
      one,
      {
        reUid: other.uid,
        oppositeName: profileOf(other).name,
        lv: attributesOf(other)[LEVEL],
        challengeValid: String(attacked),
        winValid: String(isWon === attacked),
        rankChange: change,
        battTime: Math.floor(server.now * 1000),
        reportId,
        battleType: BATTLE,
      },
      temple,
    );
  // A newcomer comes from below all others; the result window shows him without an old place.
  report(player, rival, true, (placeBefore || ranking(server, temple).length + 1) - place());
  if (!isComputerPlayer(rival.uid)) report(rival, player, false, 0);
  context.push('ProtoTemple_TempleGetTempleRankInfoReq', { infos: rows(server, player.uid) });
  return { winValid: Number(isWon), addScore: scores[player.uid] - before, addRank: placeBefore - place() };
});

on('ProtoTemple_TempleWorshipReq', ({ templeId }, context) => {
  const { server, player } = context;
  const own = visitor(player, server);
  const temple = seasonOf(server).temples[templeId - 1];
  need(mayEnter(player) && temple && templeId <= openTemple(server) && isEnded(server, templeId));
  need(!own.worshipped.includes(templeId) && ranking(server, templeId).length);
  own.worshipped.push(templeId);
  temple.worships++;
  give(context, WORSHIP);
  return { rewardStr: WORSHIP };
});

on('ProtoTemple_TemplePlayerExistTempleReq', () => ({}));

// The lords of the world come and go

addHabit(4 * HOUR, (lord, { server, now, random }) => {
  const temple = openTemple({ now });
  // What they do late, after a rest of the server, belongs to a season that is settled.
  if (!mayEnter(lord) || (lord.uid + temple) % VISITORS || weekStart(now) < weekStart(server.now)) return;
  const visited = seasonOf(server).temples[temple - 1];
  if (isEnded({ now }, temple)) {
    visited.worships++;
    return;
  }
  const rival = anyComputerPlayer(server, random) ?? lord;
  const isWon = random() * (attributesOf(lord)[POWER] + attributesOf(rival)[POWER]) < attributesOf(lord)[POWER];
  const before = visited.scores[lord.uid] ?? FIRST_SCORE;
  setScore({ now }, visited, lord.uid, before + (isWon ? GAIN : -LOSS) + Math.floor(random() * 9));
});

// The end of a temple, and of a season

function settleEnded(server: GameServer): void {
  seasonOf(server).temples.forEach((temple, i) => {
    if (temple.isSettled || !isEnded(server, i + 1)) return;
    temple.isSettled = true;
    settle(server, i + 1);
    payBack({ server }, BATTLE);
  });
}

everySecond(settleEnded);
// The server may rest from then on: who has bought attempts is known only on that day.
onPeriodEnd('temples', ({ now }) => nextDay(now), settleEnded);
onPeriodEnd('pantheon', nextWeek, (server) => {
  settleEnded(server);
  seasonOf(server).temples = freshTemples();
});

function settle(server: GameServer, temple: number): void {
  const { rankType, headFrame, name } = row('PANTHEON', temple)!;
  const places = ranking(server, temple);
  places.forEach(([uid], i) => payRankPrize(server, uid, rankType, name, i + 1));
  const first = places.length && !isComputerPlayer(places[0][0]) && server.playerByUid(places[0][0]);
  if (first) changePlayer(server, first, (context) => lendFrame(context, headFrame, server.now + FRAME_DAYS * DAY));
}
