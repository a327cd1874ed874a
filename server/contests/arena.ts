import { portraitOf } from '../player/frames';
import { stillPlays } from '../player/visits';
import { awardFor } from '../social/rankPrizes';
import { BattleType } from '../../src/core/BattleType';
import { DAY, HOUR, midnight } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { climbReward, isFight, isWareReached, LAST_PLACE, mayRise, UNRANKED } from '../../src/pvp/arenaRules';
import { addReport, arenaReports, climberOf, WAITING } from './climber';
import {
  bringsPlace,
  clearOldPlaces,
  highestFrom,
  laddersOf,
  OFFERED,
  placeOf,
  placesAround,
  rise,
  STAGES,
  takeBack,
  takePlace,
  seatLords,
} from './ladder';
import { otherOpponents } from './opponents';
import { heroInfo, legionMark, teamHeroes } from '../battle/contestants';
import { powerOf } from '../heroes/heroes';
import { useAttempts } from '../modes/attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { duelAgainst, simulateBattle, onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import type { Context } from '../core/Context';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { isComputerPlayer } from '../core/uids';
import { sendLater } from '../social/letters';
import { MailKind } from '../social/mails';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { onPeriodEnd } from '../core/periods';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { Work, countSeasonWork } from '../season/rivalry';
import { everySecond } from '../core/seconds';
import { numberSetting, setting, table } from '../core/tables';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';

const { COMBAT_TYPE_JJC: ATTACK, COMBAT_TYPE_JJCDEF: DEFENCE } = BattleType;
const SHOWN_PLACES = 30;
const EVERYBODY = 1_000_000;
/** Battles for the places up to this one are kept for everybody to see. */
const PEAK_PLACES = 3;
const MOST_PEAKS = 20;
const PEAK_PAUSE = 8 * HOUR;
/** `RANK_AWARD` has the daily rewards of the first stage under 201, and so on. */
const DAILY_REWARDS = 200;

const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_ARENA);

// Who is who

const defencePower = (player: Player) =>
  isComputerPlayer(player.uid) ? attributesOf(player)[POWER] : powerOf(player, teamHeroes(player, DEFENCE));

function userRecord(
  server: GameServer,
  player: Player,
  stage = climberOf(player).stage,
): Init<Messages['ProtoCampaign.RefreshUser']> {
  const ranking = placeOf(server, stage, player.uid) || UNRANKED;
  return {
    playerUid: player.uid,
    ranking,
    name: profileOf(player).name,
    level: attributesOf(player)[LEVEL],
    power: defencePower(player),
    first: profileOf(player).icon,
    heroInfo: heroInfo(player, DEFENCE),
    rank: ranking,
    headFrame: portraitOf(player, server.now),
    ...legionMark(server, player),
  };
}

function rankRecord(
  server: GameServer,
  player: Player,
  ranking: number,
): Init<Messages['ProtoCampaign.ArenaRankUser']> {
  return {
    playerUid: player.uid,
    ranking,
    name: profileOf(player).name,
    power: defencePower(player),
    icon: profileOf(player).icon,
    headFrame: portraitOf(player, server.now),
    heroInfo: heroInfo(player, DEFENCE),
    level: attributesOf(player)[LEVEL],
  };
}

// The offer

function offer(context: Context): Init<Messages['ProtoCampaign.RefreshUser']>[] {
  const { server, player } = context;
  const own = climberOf(player);
  const { places } = laddersOf(server)[own.stage - 1];
  const place = places.indexOf(player.uid) + 1;
  own.offered = placesAround(place, places.length, Math.random).map((at) => places[at - 1]);
  const avenged = places.indexOf(own.beatenBy) + 1;
  // He may take his revenge as long as the other stands above him, and no further up than others whom he is offered.
  const isInReach = avenged >= highestFrom(place, places.length) && (!place || avenged < place);
  if (isInReach && !own.offered.includes(own.beatenBy)) own.offered[0] = own.beatenBy;
  // Where few have come so far he also meets others, who have no place there.
  if (own.offered.length < OFFERED) {
    const others = otherOpponents(context, attributesOf(player)[POWER], mayEnter).map(({ uid }) => uid);
    const without = others.filter((uid) => !places.includes(uid));
    own.offered.push(...without.slice(0, OFFERED - own.offered.length));
  }
  return offered(server, player);
}

const offered = (server: GameServer, player: Player) =>
  climberOf(player)
    .offered.map((uid) => userRecord(server, server.playerByUid(uid)!, climberOf(player).stage))
    .sort((a, b) => Number(a.ranking) - Number(b.ranking));

on('ProtoCampaign_CampaignArenaInfoReq', ({ defeat }, context) => {
  const { player } = context;
  need(mayEnter(player), Text.NOT_OPEN);
  const own = climberOf(player);
  const refreshUserList = offer(context);
  const reply = {
    refreshUserList,
    ranking: ownPlace(context),
    highestHhistory: own.best,
    rankChange: String(own.change),
    defeat: own.defeats,
    rank: own.stage,
  };
  if (defeat) own.change = 0;
  return reply;
});

on('ProtoCampaign_CampaignRefreshHeroReq', (_request, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  return { refreshUserList: offer(context) };
});

on('ProtoCampaign_CampaignRefreshPlayerReq', ({ playerUid }, { server, player }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  const isOffered = climberOf(player).offered.includes(other.uid);
  return { refreshUser: userRecord(server, other, climberOf(isOffered ? player : other).stage) };
});

on('ProtoCampaign_CampaignRankingInfoReq', (_request, context) => {
  const { server, player } = context;
  const place = ownPlace(context);
  const { stage, best, change } = climberOf(player);
  return {
    arenaRankUser: rankRecord(server, player, place),
    highestHhistory: best,
    rankChange: String(change),
    rank: stage,
  };
});

on('ProtoCampaign_CampaignArenaRankingsReq', ({ rank }, { server }) => {
  need(rank >= 1 && rank <= STAGES);
  const best = laddersOf(server)[rank - 1].places.slice(0, SHOWN_PLACES);
  return { rank, arenaRanUserList: best.map((uid, i) => rankRecord(server, server.playerByUid(uid)!, i + 1)) };
});

// Battles

/** Gold for new best places. */
function climb(player: Player, place: number, wasUnranked: boolean): number {
  const own = climberOf(player);
  if (!place || (own.best && place >= own.best)) return 0;
  const bands = [...table('ARENAREWARD').values()];
  const gold = climbReward(
    bands,
    own.stage,
    Math.min(own.best || UNRANKED, LAST_PLACE),
    place,
    wasUnranked && own.stage > 1,
  );
  own.best = place;
  return gold;
}

const inGold = (gold: number) => `3:${GameDataConfig.RESOURCE_ID_GOLD}:${gold}`;

/** Who moves up because others leave has a new best place as well. */
function ownPlace(context: Context): number {
  const { server, player } = context;
  const { stage, best } = climberOf(player);
  // Others had driven him off the end of a full ladder.
  if (best) takeBack(server, stage, player.uid);
  const place = placeOf(server, stage, player.uid);
  const gold = climb(player, place, false);
  if (gold) give(context, inGold(gold));
  return place;
}

interface Fight {
  attacker: Player;
  defender: Player;
  isWon: boolean;
  reportId: number;
}

/** Moves both, tells each of it, and keeps battles for the best places. Gives the attacker's old and new place. */
function settle(server: GameServer, { attacker, defender, isWon, reportId }: Fight): [before: number, after: number] {
  const { stage } = climberOf(attacker);
  const place = (player: Player) => placeOf(server, stage, player.uid) || UNRANKED;
  const before = [attacker, defender].map(place);
  if (isWon) {
    takePlace(server, stage, attacker.uid, defender.uid);
    countSeasonWork(server, attacker.uid, Work.ARENA);
  }
  const after = [attacker, defender].map(place);
  [attacker, defender].forEach((player, i) => {
    if (isComputerPlayer(player.uid)) return;
    const other = i ? attacker : defender;
    const own = climberOf(player);
    own.change = before[i] - after[i];
    addReport(player, {
      reUid: other.uid,
      oppositeName: profileOf(other).name,
      lv: attributesOf(other)[LEVEL],
      challengeValid: String(!i),
      winValid: String(isWon === !i),
      rankChange: own.change,
      battTime: Math.floor(server.now * 1000),
      reportId,
      battleType: ATTACK,
    });
  });
  if (isWon && !isComputerPlayer(defender.uid))
    changePlayer(server, defender, (context) => {
      const beaten = climberOf(defender);
      beaten.defeats++;
      beaten.beatenBy = attacker.uid;
      context.push('ProtoCampaign_CampaignArenaDefeatReq', { defeat: beaten.defeats });
    });
  if (reportId && before[1] <= PEAK_PLACES) keepPeak(server, stage, { attacker, defender, isWon, reportId }, before);
  return [before[0], after[0]];
}

onBattle(ATTACK, {
  open(context, shownPlace, params) {
    const { server, player } = context;
    need(mayEnter(player), Text.NOT_OPEN);
    const own = climberOf(player);
    const rival = server.playerByUid(Number(params));
    need(rival && own.offered.includes(rival.uid), Text.HAS_CHANGED);
    const oldPlace = placeOf(server, own.stage, player.uid);
    const rivalPlace = placeOf(server, own.stage, rival.uid);
    const { length } = laddersOf(server)[own.stage - 1].places;
    // Both may have moved since he was offered, but not so far that one victory brings the whole climb, or nothing.
    const isInReach = !rivalPlace || rivalPlace >= highestFrom(highestFrom(oldPlace, length), length);
    const isWithoutPlace = !rivalPlace && shownPlace > LAST_PLACE;
    need(isInReach && (isWithoutPlace || bringsPlace(oldPlace, rivalPlace)), Text.HAS_CHANGED);
    const setup = duelAgainst(player, rival, ATTACK, rivalPlace, DEFENCE);
    useAttempts(context, ATTACK);
    const { star } = simulateBattle(setup, player);
    const reportId = keepBattle(server, setup);
    const [before, after] = settle(server, { attacker: player, defender: rival, isWon: star > 0, reportId });
    if (star && own.beatenBy === rival.uid) own.beatenBy = 0;
    const gold = star ? climb(player, after, !oldPlace) : 0;
    if (star) countChallenge(context, FunctionManageIdx.HOME_ARENA);
    const dropStr = star ? [setting(Setting.ARENA_SPOILS), ...(gold ? [inGold(gold)] : [])].join() : '';
    give(context, dropStr);
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: ATTACK,
      instId: setup.instId,
      star,
      dropStr,
      params: `0:0:${before}:${after}`,
      level,
      exp,
    });
    return setup;
  },
});

on('ProtoCampaign_CampaignArenaSweepReq', ({ ranking }, context) => {
  const { server, player } = context;
  const own = climberOf(player);
  const place = placeOf(server, own.stage, player.uid) || UNRANKED;
  need(mayEnter(player) && ranking > 0);
  need(!isFight(ranking, place), Text.HAS_CHANGED);
  useAttempts(context, ATTACK);
  countChallenge(context, FunctionManageIdx.HOME_ARENA);
  const rewards = setting(Setting.ARENA_SPOILS);
  give(context, rewards);
  return { rewards };
});

on('ProtoCampaign_CampaignWarReportReq', ({ templeId }, { player }) => {
  if (!templeId) climberOf(player).defeats = 0;
  return { warReportList: arenaReports(player, templeId) };
});

/** Whoever rises is paid for the places that were still above him. */
on('ProtoCampaign_CampaignArenaUpgradeRankReq', (_request, context) => {
  const { server, player } = context;
  const own = climberOf(player);
  const { stage, best } = own;
  const known = { stage, best: best || UNRANKED, level: attributesOf(player)[LEVEL] };
  need(stage < STAGES && mayRise(known, stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE)));
  const place = placeOf(server, stage, player.uid) || UNRANKED;
  const gold = climbReward([...table('ARENAREWARD').values()], stage, place, 1);
  if (gold) give(context, inGold(gold));
  rise(server, stage, player.uid);
  own.stage = stage + 1;
  own.best = 0;
  own.change = 0;
  own.offered = [];
  own.beatenBy = 0;
  return { rank: own.stage, ranking: 0 };
});

restrictShop(GameDataConfig.SHOP_TYPE_ARENA_RANK, ({ player }, ware) => {
  const { stage, best } = climberOf(player);
  return isWareReached(ware, stage, best || UNRANKED);
});

// Battles of the best

type Peak = Init<Messages['ProtoCampaign.PeakWarReport']>;
const peaks = (server: GameServer) => server.world.slice<Record<string, Peak[]>>('arenaPeaks', () => ({}));

function keepPeak(server: GameServer, stage: number, fight: Fight, places: number[]): void {
  const { attacker, defender, isWon, reportId } = fight;
  const list = (peaks(server)[stage] ??= []);
  list.push({
    attackName: profileOf(attacker).name,
    defenseName: profileOf(defender).name,
    result: isWon,
    reportId,
    attackHeroInfo: heroInfo(attacker, ATTACK),
    defenseHeroInfo: heroInfo(defender, DEFENCE),
    attackPower: defencePower(attacker),
    defensePower: defencePower(defender),
    battTime: Math.floor(server.now * 1000),
    attackRanking: places[0],
    defenseRanking: places[1],
    attackPlayerUid: attacker.uid,
    defensePlayerUid: defender.uid,
  });
  list.splice(0, list.length - MOST_PEAKS);
}

on('ProtoCampaign_CampaignPeakWarReportReq', (_request, { server }) => ({
  mapPeakWarReports: Object.fromEntries(
    Object.entries(peaks(server)).map(([stage, peakWarReports]) => [stage, { peakWarReports }]),
  ),
}));

// The lords of the world climb too

everySecond(seatLords);

addHabit(8 * HOUR, (lord, { server, random }) => {
  if (!mayEnter(lord)) return;
  const own = climberOf(lord);
  const level = attributesOf(lord)[LEVEL];
  const place = placeOf(server, own.stage, lord.uid);
  const climbs = { stage: own.stage, best: place || UNRANKED, level };
  if (
    own.stage < STAGES &&
    mayRise(climbs, own.stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE))
  ) {
    rise(server, own.stage, lord.uid);
    own.stage++;
  }
  const { places } = laddersOf(server)[own.stage - 1];
  const above = placesAround(placeOf(server, own.stage, lord.uid), places.length, random).map((at) => places[at - 1]);
  const rival = server.playerByUid(above[Math.floor(random() * above.length)] ?? 0);
  if (rival) attack(server, lord, rival, random);
  else if (!places.length) takePlace(server, own.stage, lord.uid, 0);
});

/** A battle for one of the best places that players will want to watch; a few are enough. */
function isSpectacle(server: GameServer, stage: number, place: number): boolean {
  if (place > PEAK_PLACES || !laddersOf(server).some(({ places }) => places.some((uid) => !isComputerPlayer(uid))))
    return false;
  return Number(peaks(server)[stage]?.at(-1)?.battTime ?? 0) < (server.now - PEAK_PAUSE) * 1000;
}

/** Power and luck decide, unless a player is there to read of it, or others will want to see it. */
function attack(server: GameServer, lord: Player, rival: Player, random: () => number): void {
  const { stage } = climberOf(lord);
  const [own, other] = [lord, rival].map((player) => placeOf(server, stage, player.uid) || UNRANKED);
  if (own < other) return;
  if (!stillPlays(server, rival.uid) && !isSpectacle(server, stage, other)) {
    const [ours, theirs] = [lord, rival].map((player) => attributesOf(player)[POWER] * (0.7 + 0.6 * random()));
    if (ours > theirs) takePlace(server, stage, lord.uid, rival.uid);
    return;
  }
  const setup = duelAgainst(lord, rival, ATTACK, other, DEFENCE);
  const isWon = simulateBattle(setup).star > 0;
  settle(server, { attacker: lord, defender: rival, isWon, reportId: keepBattle(server, setup) });
}

// The rewards of the day

/** It comes at the same hour every day. */
function nextPay({ now }: GameServer): number {
  const [hours] = GameDataConfig.ARENA_REWARD_TIME.split(':').map(Number);
  return midnight(now - hours * HOUR) + DAY + hours * HOUR;
}

onPeriodEnd('arena', nextPay, (server) => {
  clearOldPlaces(server);
  // Read first: whoever asks for a ranking saves what has been sent until then.
  const waiting = server.standings.within(WAITING, 1, STAGES, EVERYBODY);
  laddersOf(server).forEach(({ places }, i) => places.forEach((uid, at) => payDay(server, uid, i + 1, at + 1)));
  for (const { uid, score } of waiting) payDay(server, uid, score[0], UNRANKED);
});

function payDay(server: GameServer, uid: number, stage: number, place: number): void {
  if (!stillPlays(server, uid)) return;
  const award = awardFor(DAILY_REWARDS + stage, place);
  const text =
    place > LAST_PLACE
      ? translate('Your reward for today.')
      : translate('You held place {s1} today. Here is your reward.', place);
  const letter = { kind: MailKind.SYSTEM, title: translate('Arena'), text, sender: translate('Master of the Arena') };
  if (award) sendLater(server, { uid, letter: { ...letter, rewards: award.reward } });
}
