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
import { addReport, arenaReports, climberOf, UNPLACED_RANKING } from './climber';
import {
  improvesPlace,
  clearOldPlaces,
  bestOfferedPlace,
  laddersOf,
  OPPONENTS_OFFERED,
  placeOf,
  chooseOpponentPlaces,
  leaveLadder,
  STAGES,
  restorePlace,
  takePlace,
  placeComputerPlayers,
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
const ALL_ROWS = 1_000_000;
/** Battles for the places 1 to `PEAK_PLACES` of the ranking are saved as peak battles, which every player can watch. */
const PEAK_PLACES = 3;
const MAX_PEAK_BATTLES = 20;
const SECONDS_BETWEEN_PEAK_BATTLES = 8 * HOUR;
/** `RANK_AWARD` rows of type `DAILY_REWARDS + n` are the daily rewards of the arena's stage (league) `n`. */
const DAILY_REWARDS = 200;

const mayEnter = (player: Player) => isOpen(player, FunctionManageIdx.HOME_ARENA);

// Player records for clients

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

// Offered opponents

function offerOpponents(context: Context): Init<Messages['ProtoCampaign.RefreshUser']>[] {
  const { server, player } = context;
  const climber = climberOf(player);
  const { places } = laddersOf(server)[climber.stage - 1];
  const place = places.indexOf(player.uid) + 1;
  climber.offered = chooseOpponentPlaces(place, places.length, Math.random).map((at) => places[at - 1]);
  const revengePlace = places.indexOf(climber.beatenBy) + 1;
  // The player who beat him last is offered for revenge, if his place is better and close enough to be offered.
  const isInReach = revengePlace >= bestOfferedPlace(place, places.length) && (!place || revengePlace < place);
  if (isInReach && !climber.offered.includes(climber.beatenBy)) climber.offered[0] = climber.beatenBy;
  // A ladder (ranking of an arena stage) with few players does not have enough opponents: offer players without a place
  // too.
  if (climber.offered.length < OPPONENTS_OFFERED) {
    const otherUids = otherOpponents(context, attributesOf(player)[POWER], mayEnter).map(({ uid }) => uid);
    const unplacedUids = otherUids.filter((uid) => !places.includes(uid));
    climber.offered.push(...unplacedUids.slice(0, OPPONENTS_OFFERED - climber.offered.length));
  }
  return opponentRecords(server, player);
}

const opponentRecords = (server: GameServer, player: Player) =>
  climberOf(player)
    .offered.map((uid) => userRecord(server, server.playerByUid(uid)!, climberOf(player).stage))
    .sort((a, b) => Number(a.ranking) - Number(b.ranking));

on('ProtoCampaign_CampaignArenaInfoReq', ({ defeat }, context) => {
  const { player } = context;
  need(mayEnter(player), Text.NOT_OPEN);
  const climber = climberOf(player);
  const refreshUserList = offerOpponents(context);
  const reply = {
    refreshUserList,
    ranking: updatePlace(context),
    highestHhistory: climber.best,
    rankChange: String(climber.change),
    defeat: climber.defeats,
    rank: climber.stage,
  };
  if (defeat) climber.change = 0;
  return reply;
});

on('ProtoCampaign_CampaignRefreshHeroReq', (_request, context) => {
  need(mayEnter(context.player), Text.NOT_OPEN);
  return { refreshUserList: offerOpponents(context) };
});

on('ProtoCampaign_CampaignRefreshPlayerReq', ({ playerUid }, { server, player }) => {
  const other = server.playerByUid(Number(playerUid));
  need(other);
  const isOffered = climberOf(player).offered.includes(other.uid);
  return { refreshUser: userRecord(server, other, climberOf(isOffered ? player : other).stage) };
});

on('ProtoCampaign_CampaignRankingInfoReq', (_request, context) => {
  const { server, player } = context;
  const place = updatePlace(context);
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

// Battles and the places that they change

/** Saves `place` if it is the player's best one in his stage so far, and returns the gold for the places gained. */
function recordBestPlace(player: Player, place: number, wasUnranked: boolean): number {
  const climber = climberOf(player);
  if (!place || (climber.best && place >= climber.best)) return 0;
  const bands = [...table('ARENAREWARD').values()];
  const gold = climbReward(
    bands,
    climber.stage,
    Math.min(climber.best || UNRANKED, LAST_PLACE),
    place,
    wasUnranked && climber.stage > 1,
  );
  climber.best = place;
  return gold;
}

const inGold = (gold: number) => `3:${GameDataConfig.RESOURCE_ID_GOLD}:${gold}`;

/**
 * Returns the player's place. If players above him have left the ladder, the place may be his best one so far: he then
 * gets the gold for the places gained.
 */
function updatePlace(context: Context): number {
  const { server, player } = context;
  const { stage, best } = climberOf(player);
  // A player who had a place may have been pushed off the end of a full ladder. He gets the last place.
  if (best) restorePlace(server, stage, player.uid);
  const place = placeOf(server, stage, player.uid);
  const gold = recordBestPlace(player, place, false);
  if (gold) give(context, inGold(gold));
  return place;
}

interface Fight {
  attacker: Player;
  defender: Player;
  isWon: boolean;
  reportId: number;
}

/**
 * Saves the result of a battle: swaps the places, adds a report for each player and saves a peak battle. Returns the
 * attacker's place before and after.
 */
function applyResult(
  server: GameServer,
  { attacker, defender, isWon, reportId }: Fight,
): [before: number, after: number] {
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
    const opponent = i ? attacker : defender;
    const climber = climberOf(player);
    climber.change = before[i] - after[i];
    addReport(player, {
      reUid: opponent.uid,
      oppositeName: profileOf(opponent).name,
      lv: attributesOf(opponent)[LEVEL],
      challengeValid: String(!i),
      winValid: String(isWon === !i),
      rankChange: climber.change,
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
    const climber = climberOf(player);
    const rival = server.playerByUid(Number(params));
    need(rival && climber.offered.includes(rival.uid), Text.HAS_CHANGED);
    const oldPlace = placeOf(server, climber.stage, player.uid);
    const rivalPlace = placeOf(server, climber.stage, rival.uid);
    const { length } = laddersOf(server)[climber.stage - 1].places;
    // Both players may have moved since the opponent was offered. Refuse if the opponent is now out of reach, or if a
    // victory would not improve the player's place.
    const isInReach = !rivalPlace || rivalPlace >= bestOfferedPlace(bestOfferedPlace(oldPlace, length), length);
    const isWithoutPlace = !rivalPlace && shownPlace > LAST_PLACE;
    need(isInReach && (isWithoutPlace || improvesPlace(oldPlace, rivalPlace)), Text.HAS_CHANGED);
    const setup = duelAgainst(player, rival, ATTACK, rivalPlace, DEFENCE);
    useAttempts(context, ATTACK);
    const { star } = simulateBattle(setup, player);
    const reportId = keepBattle(server, setup);
    const [before, after] = applyResult(server, { attacker: player, defender: rival, isWon: star > 0, reportId });
    if (star && climber.beatenBy === rival.uid) climber.beatenBy = 0;
    const gold = star ? recordBestPlace(player, after, !oldPlace) : 0;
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
  const climber = climberOf(player);
  const place = placeOf(server, climber.stage, player.uid) || UNRANKED;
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

/**
 * Moves the player up to the next stage (league) of the arena. He gets gold for all places that were still above him in
 * the ranking of the old one.
 */
on('ProtoCampaign_CampaignArenaUpgradeRankReq', (_request, context) => {
  const { server, player } = context;
  const climber = climberOf(player);
  const { stage, best } = climber;
  const progress = { stage, best: best || UNRANKED, level: attributesOf(player)[LEVEL] };
  need(stage < STAGES && mayRise(progress, stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE)));
  const place = placeOf(server, stage, player.uid) || UNRANKED;
  const gold = climbReward([...table('ARENAREWARD').values()], stage, place, 1);
  if (gold) give(context, inGold(gold));
  leaveLadder(server, stage, player.uid);
  climber.stage = stage + 1;
  climber.best = 0;
  climber.change = 0;
  climber.offered = [];
  climber.beatenBy = 0;
  return { rank: climber.stage, ranking: 0 };
});

restrictShop(GameDataConfig.SHOP_TYPE_ARENA_RANK, ({ player }, ware) => {
  const { stage, best } = climberOf(player);
  return isWareReached(ware, stage, best || UNRANKED);
});

// Peak battles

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
  list.splice(0, list.length - MAX_PEAK_BATTLES);
}

on('ProtoCampaign_CampaignPeakWarReportReq', (_request, { server }) => ({
  mapPeakWarReports: Object.fromEntries(
    Object.entries(peaks(server)).map(([stage, peakWarReports]) => [stage, { peakWarReports }]),
  ),
}));

// Places and attacks of computer players

everySecond(placeComputerPlayers);

addHabit(8 * HOUR, (computerPlayer, { server, random }) => {
  if (!mayEnter(computerPlayer)) return;
  const climber = climberOf(computerPlayer);
  const level = attributesOf(computerPlayer)[LEVEL];
  const place = placeOf(server, climber.stage, computerPlayer.uid);
  const progress = { stage: climber.stage, best: place || UNRANKED, level };
  if (
    climber.stage < STAGES &&
    mayRise(progress, climber.stage + 1, setting(Setting.RISE_LEVELS), numberSetting(Setting.RISE_PLACE))
  ) {
    leaveLadder(server, climber.stage, computerPlayer.uid);
    climber.stage++;
  }
  const { places } = laddersOf(server)[climber.stage - 1];
  const above = chooseOpponentPlaces(placeOf(server, climber.stage, computerPlayer.uid), places.length, random).map(
    (at) => places[at - 1],
  );
  const rival = server.playerByUid(above[Math.floor(random() * above.length)] ?? 0);
  if (rival) attackAsComputerPlayer(server, computerPlayer, rival, random);
  else if (!places.length) takePlace(server, climber.stage, computerPlayer.uid, 0);
});

/**
 * Whether to simulate a battle between two computer players and save it as a peak battle. This is done for the best
 * places, if players take part in the arena and the last peak battle is long enough ago.
 */
function isPeakBattleDue(server: GameServer, stage: number, place: number): boolean {
  if (place > PEAK_PLACES || !laddersOf(server).some(({ places }) => places.some((uid) => !isComputerPlayer(uid))))
    return false;
  return Number(peaks(server)[stage]?.at(-1)?.battTime ?? 0) < (server.now - SECONDS_BETWEEN_PEAK_BATTLES) * 1000;
}

/**
 * A computer player attacks. The battle is simulated only if the rival is an active player or the result becomes a peak
 * battle. Otherwise power and luck decide.
 */
function attackAsComputerPlayer(server: GameServer, attacker: Player, rival: Player, random: () => number): void {
  const { stage } = climberOf(attacker);
  const [attackerPlace, rivalPlace] = [attacker, rival].map((player) => placeOf(server, stage, player.uid) || UNRANKED);
  if (attackerPlace < rivalPlace) return;
  if (!stillPlays(server, rival.uid) && !isPeakBattleDue(server, stage, rivalPlace)) {
    const [ownStrength, rivalStrength] = [attacker, rival].map(
      (player) => attributesOf(player)[POWER] * (0.7 + 0.6 * random()),
    );
    if (ownStrength > rivalStrength) takePlace(server, stage, attacker.uid, rival.uid);
    return;
  }
  const setup = duelAgainst(attacker, rival, ATTACK, rivalPlace, DEFENCE);
  const isWon = simulateBattle(setup).star > 0;
  applyResult(server, { attacker, defender: rival, isWon, reportId: keepBattle(server, setup) });
}

// Daily rewards

/** The next time at which daily rewards are paid, in seconds. */
function nextRewardTime({ now }: GameServer): number {
  const [hours] = GameDataConfig.ARENA_REWARD_TIME.split(':').map(Number);
  return midnight(now - hours * HOUR) + DAY + hours * HOUR;
}

onPeriodEnd('arena', nextRewardTime, (server) => {
  clearOldPlaces(server);
  const unplaced = server.standings.within(UNPLACED_RANKING, 1, STAGES, ALL_ROWS);
  laddersOf(server).forEach(({ places }, i) =>
    places.forEach((uid, at) => sendDailyReward(server, uid, i + 1, at + 1)),
  );
  for (const { uid, score } of unplaced) sendDailyReward(server, uid, score[0], UNRANKED);
});

function sendDailyReward(server: GameServer, uid: number, stage: number, place: number): void {
  if (!stillPlays(server, uid)) return;
  const award = awardFor(DAILY_REWARDS + stage, place);
  const text =
    place > LAST_PLACE
      ? translate('Your reward for today.')
      : translate('You held place {s1} today. Here is your reward.', place);
  const letter = { kind: MailKind.SYSTEM, title: translate('Arena'), text, sender: translate('Master of the Arena') };
  if (award) sendLater(server, { uid, letter: { ...letter, rewards: award.reward } });
}
