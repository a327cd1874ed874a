import { HOUR, WEEK } from '../../src/core/day';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { readProps } from '../../src/core/readProps';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import type { BattleSetup } from '../../src/battle/sim/types';
import type { NpcTeam } from '../../src/battle/rules';
import {
  defenderOf,
  linesUp,
  occupantKey,
  placesOf,
  RESERVE,
  resonanceOf,
  teamRules,
  TEAMS,
} from '../../src/pve/tower/towerRules';
import { weekStart } from '../core/weekly';
import { sellOnlyIf, useAttempts } from './attempts';
import { payBack } from './attemptSales';
import { attributesOf, EXPERIENCE, LEVEL, POWER, SILVER } from '../player/attributes';
import { onBattle } from '../battle/battles';
import { keepBattle } from '../battle/battleReports';
import { isOpen } from '../player/functions';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { addHabit } from '../lords/lords';
import { computerPlayersReady } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { onPeriodEnd } from '../core/periods';
import { changePlayer } from '../core/reach';
import { need } from '../core/Refusal';
import { give, ITEM } from '../player/rewards';
import { everySecond, type Steps } from '../core/seconds';
import { POWER_RANKING, rankBy } from '../core/Standings';
import { strengthen } from '../battle/strengthen';
import { setting, table } from '../core/tables';
import { saveTeam, strongestTeam } from '../heroes/teams';
import { countChallenge } from '../tasks/challengeTasks';
import { restrictShop } from '../shop/shop';
import { translate } from '../core/translation';
import {
  lowestLayer,
  towerOf,
  OUTSIDE,
  placesOfTower,
  eternalTowerOf,
  newTeam,
  type Place,
  SLICE,
  emptyTower,
  layerRow,
  occupantOf,
  type Occupant,
  type TowerState,
  type Team,
  teamOfOccupant,
} from './towerTeams';
import { placeTeam, conquerPlace } from './towerMoves';
import { watchersOf, teamRecord, sendTeams } from './towerRecords';
import { duelOf, siegeOf, enemyTeam } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';

// The eternal tower: layers of places that players' teams fight for, in seasons of one week. `beginSeason` empties the
// tower and lets computer players in. From outside, a team attacks a place in the lowest layer, and from there one in
// the layer above. The tower's own guards hold the free places. `towerTeams` has the places and the teams.

const TOWER_BATTLE = BattleType.COMBAT_TYPE_TOWER;
const { HOME_TOWER } = FunctionManageIdx;
/** Seconds from Sunday evening to Monday morning, while the tower is closed. It reopens empty. */
const CLOSED_SECONDS = 8 * HOUR;
const RANKING = 512;
const PRIZES = 39;
const MOST_RANKED = 20;
const MOST_REPORTS = 30;
/** Layer 1 is the highest, but rankings begin with the largest score. So the score is `BOTTOM` minus the layer. */
const BOTTOM = 1000;
/** The tower's own guards: power and level in the lowest layer, and the power added in each layer above. */
const GUARDS = { power: 210_000, perLayer: 34_000, level: 20 };
/**
 * Computer players take `share` percent of the tower's places when a season begins. The strongest go to the
 * `layersOfTheBest` highest layers, the others where the guards' power is close to theirs (factors `least` and `most`).
 */
const COMPUTER_PLAYERS = { share: 50, layersOfTheBest: 2, least: 0.8, most: 1.2 };
/** Number of a computer player's only team. */
const COMPUTER_TEAM = 1;
/** Number of computer players who are considered for a place. */
const CANDIDATES = 200;
const SHARD_ITEM = 20818;

const closesAt = (now: number) => weekStart(now) + WEEK - CLOSED_SECONDS;
/** Number of layers below this one. */
const heightOf = (layer: number) => lowestLayer() - layer;
/** The player level that unlocks each team, and the condition that its heroes must meet, by team number. */
const rules = () => teamRules(setting(Setting.TOWER_TEAMS));

// Beginning of a season

/**
 * Empties the tower at the beginning of a week, and gives part of its places to computer players. Other work of the
 * server can run at each `yield`.
 */
function* beginSeason(server: GameServer, season: number): Steps {
  const tower = towerOf(server);
  for (const occupant of Object.values(tower.places)) placeTeam(server, occupant, OUTSIDE);
  tower.season = season;
  const seatedUids = new Set<number>();
  for (const [i, place] of placesOfTower().entries()) {
    yield;
    // Spreads the computer players over the whole tower, on other places each season.
    const isForComputerPlayer = (i * 37 + season / WEEK) % 100 < COMPUTER_PLAYERS.share;
    const lord = isForComputerPlayer && findLordFor(server, place, seatedUids);
    if (!lord) continue;
    seatedUids.add(lord.uid);
    eternalTowerOf(lord).teams[COMPUTER_TEAM] = newTeam(strongestTeam(lord));
    placeTeam(server, { uid: lord.uid, index: COMPUTER_TEAM }, place);
  }
}

/**
 * A computer player who gets a place: one of the strongest for the highest layers, otherwise one who is about as strong
 * as the guards there.
 */
function findLordFor(server: GameServer, place: Place, seatedUids: ReadonlySet<number>): Player | undefined {
  const { layersOfTheBest, least, most } = COMPUTER_PLAYERS;
  const { power } = guardTeam(place);
  const candidates =
    place.layer <= layersOfTheBest
      ? server.standings.top(POWER_RANKING, placesOfTower().length)
      : server.standings.within(POWER_RANKING, power * least, power * most, CANDIDATES);
  return candidates
    .filter(({ uid }) => isComputerPlayer(uid) && !seatedUids.has(uid))
    .map(({ uid }) => server.playerByUid(uid)!)
    .find((lord) => isOpen(lord, HOME_TOWER));
}

everySecond(function* (server) {
  const season = weekStart(server.now);
  const hasBegun = server.world.look(SLICE, emptyTower).season === season;
  if (hasBegun || !computerPlayersReady(server)) return;
  yield* beginSeason(server, season);
  for (const uid of watchersOf(server))
    changePlayer(server, server.playerByUid(uid)!, (context) =>
      context.push('ProtoCampaign_CampaignTowerForeverInfoReq', towerInfo(context)),
    );
});

// Bonuses and battle setup

/**
 * Attribute bonuses for all teams in a layer. The more of its teams have the same condition for their heroes, such as a
 * hero class, the higher the bonus for it.
 */
function layerBonuses(server: GameServer, layer: number) {
  const conditions = Array.from({ length: placesOf(layerRow(layer)) }, (_, i) => {
    const place = { layer, position: i + 1 };
    const occupant = occupantOf(server, place);
    return occupant ? rules()[occupant.index - 1].condition : guardOf(place).condition;
  });
  const bonusRows = [...table('TOWER_FOREVER_BUFF').values()];
  return resonanceOf(conditions).flatMap(({ type: condition, num: teams }) =>
    readProps(bonusRows.find(({ type }) => type === condition)?.[`buff${teams as 1}`]),
  );
}

const guardOf = ({ layer, position }: Place) => defenderOf(layerRow(layer), position)!;

/** The tower's guards at a place that no player holds. They are stronger in higher layers. */
function guardTeam(place: Place): NpcTeam {
  const height = heightOf(place.layer);
  return {
    stage: `tower${place.layer}-${place.position}`,
    level: GUARDS.level + height,
    power: GUARDS.power + GUARDS.perLayer * height,
    chief: guardOf(place).icon,
  };
}

/**
 * Prepares the battle of a team for a place, against the team that holds it or the tower's guards. Both sides get the
 * bonuses of their layer; an attacker from outside the tower has none.
 */
function setUpBattle(server: GameServer, attacker: Occupant, place: Place): BattleSetup {
  const { uid, index } = attacker;
  const player = server.playerByUid(uid)!;
  const { heroes, layer: ownLayer } = teamOfOccupant(server, attacker);
  const holder = occupantOf(server, place);
  const rival = holder && server.playerByUid(holder.uid);
  const setup = rival
    ? duelOf(player, heroes, rival, teamOfOccupant(server, holder).heroes, TOWER_BATTLE, index)
    : siegeOf(player, heroes, guardTeam(place), TOWER_BATTLE, index);
  if (ownLayer !== RESERVE) strengthen(setup.atkInfos, layerBonuses(server, ownLayer));
  strengthen(setup.defInfos, layerBonuses(server, place.layer));
  return setup;
}

// State for the client

const needOpen = (player: Player) => need(isOpen(player, HOME_TOWER), Text.NOT_OPEN);
const needOpenHours = ({ now }: { now: number }) => need(now < closesAt(now), Text.TOWER_CLOSED);
sellOnlyIf(TOWER_BATTLE, needOpenHours);
// Attempts that were bought for this season are refunded when the tower closes.
onPeriodEnd(
  'towerCloses',
  ({ now }) => closesAt(now) + (now < closesAt(now) ? 0 : WEEK),
  (server) => payBack({ server }, TOWER_BATTLE),
);
const seasonTimes = ({ now }: { now: number }) => ({ openTime: weekStart(now) * 1000, endTime: closesAt(now) * 1000 });

on('ProtoCampaign_CampaignTowerForeverActivityTimeReq', (_request, context) => seasonTimes(context));

/** All teams in the tower and the player's own ones, for the tower window. */
function towerInfo({ server, player, now }: Context) {
  const tower = eternalTowerOf(player);
  const ownTowerForeverObj = Object.entries(tower.teams).map(([index, { before }]) => ({
    ...teamRecord(server, { uid: player.uid, index: Number(index) }),
    beforeLayer: before,
  }));
  // Each week is a season of the tower.
  const isOfThisSeason = tower.season === weekStart(now);
  const highestLayer = isOfThisSeason ? tower.best : 0;
  return {
    towerForeverObj: Object.values(towerOf(server).places).map((team) => teamRecord(server, team)),
    ownTowerForeverObj,
    ...seasonTimes({ now }),
    // Layer 1 is the top. A player who has not been in the tower this season gets the layer below the lowest one.
    highPass: highestLayer || lowestLayer() + 1,
  };
}

on('ProtoCampaign_CampaignTowerForeverInfoReq', (_request, context) => {
  const { server, player } = context;
  needOpen(player);
  watchersOf(server).add(player.uid);
  return towerInfo(context);
});

/**
 * Clears `before` only when the player leaves the tower: clients also request the tower in the background, when he does
 * not see where his teams were driven out.
 */
on('ProtoCampaign_CampaignLeaveTowerForeverReq', (_request, { server, player }) => {
  watchersOf(server).delete(player.uid);
  for (const team of Object.values(eternalTowerOf(player).teams)) team.before = 0;
});
onPlayerOffline(({ server, player }) => void watchersOf(server).delete(player.uid));

/** Saves the heroes of a team. A hero can be in only one team. */
on('ProtoCampaign_CampaignSaveTowerForeverHeroReq', ({ index, heroStr }, context) => {
  const { player } = context;
  needOpen(player);
  need(index >= 1 && index <= TEAMS && attributesOf(player)[LEVEL] >= rules()[index - 1].level, Text.NOT_OPEN);
  const { teams } = eternalTowerOf(player);
  const heroes = saveTeam(context, TOWER_BATTLE, heroStr);
  const uidsInOtherTeams = Object.entries(teams).flatMap(([other, team]) =>
    Number(other) === index ? [] : team.heroes.split(','),
  );
  need(!heroes.split(',').some((uid) => Number(uid) > 0 && uidsInOtherTeams.includes(uid)), Text.NO_TEAM);
  teams[index] = { ...(teams[index] ?? newTeam(heroes)), heroes };
  if (teams[index].layer !== RESERVE) sendTeams(context.server, [{ uid: player.uid, index }]);
});

/** Shows the player the guards at a place. */
on('ProtoCampaign_CampaignTowerForeverInstanceReq', ({ instanceid }) => {
  const place = placesOfTower().find((one) => guardOf(one).instanceId === instanceid);
  need(place);
  const team = guardTeam(place);
  return {
    towerForeverObj: {
      name: guardOf(place).name,
      power: team.power,
      level: team.level,
      heroInfo: enemyTeam(team).map(({ heroInfo, armyInfo: soldiers }) => ({
        id: heroInfo.defId,
        level: team.level,
        star: heroInfo.star,
        soldierId: soldiers?.defId ?? 0,
      })),
    },
  };
});

// Battles

/** A team attacks a place. The battle is decided at once: the winner gets the place, and both players get a report. */
function attack(server: GameServer, attacker: Occupant, place: Place): { setup: BattleSetup; isWon: boolean } {
  const setup = setUpBattle(server, attacker, place);
  const isWon = simulateBattle(setup).star > 0;
  const holder = occupantOf(server, place);
  const reportId = keepBattle(server, setup);

  addReport(server, attacker, {
    isAttacker: true,
    opponent: holder,
    isWon,
    layerChange: isWon ? LayerChange.GAINED : LayerChange.NONE,
    place,
    reportId,
  });
  if (holder)
    addReport(server, holder, {
      isAttacker: false,
      opponent: attacker,
      isWon: !isWon,
      layerChange: isWon ? LayerChange.LOST : LayerChange.NONE,
      place,
      reportId,
    });

  if (isWon) conquerPlace(server, attacker, place);
  return { setup, isWon };
}

/** A fight for a place, as one of the two players sees it. */
interface FightSide {
  isAttacker: boolean;
  /** The other player's team. Missing if the place was held by the tower's guards. */
  opponent: Occupant | undefined;
  isWon: boolean;
  layerChange: LayerChange;
  place: Place;
  /** Number of the saved battle, which the player can watch. */
  reportId: number;
}

/** Change of the layer in a battle report. With 0 the client's report names no layer. */
enum LayerChange {
  LOST = -1,
  NONE = 0,
  GAINED = 1,
}

/** Adds a fight to a player's battle reports. Computer players read none. */
function addReport(server: GameServer, { uid, index }: Occupant, side: FightSide): void {
  if (isComputerPlayer(uid)) return;
  const { isAttacker, opponent, isWon, layerChange, place, reportId } = side;
  const { reports } = eternalTowerOf(server.playerByUid(uid)!);
  const guards = guardOf(place);
  const rival = opponent
    ? teamRecord(server, opponent)
    : { playerUid: 0, name: guards.name, level: guardTeam(place).level, first: guards.icon, brief: '' };

  reports.push({
    reUid: Number(rival.playerUid),
    oppositeName: rival.name!,
    lv: rival.level!,
    icon: rival.first!,
    brief: rival.brief!,
    challengeValid: String(isAttacker),
    winValid: String(isWon),
    rankChange: layerChange,
    battTime: Math.floor(server.now * 1000),
    reportId,
    battleType: TOWER_BATTLE,
    layer: place.layer,
    index,
  });
  reports.splice(0, reports.length - MOST_REPORTS);
}

/**
 * Whether a team may attack a place. Lines lead from each place to some places of the layer above, and a team can
 * attack only these. From outside the tower it can attack any place in the lowest layer.
 */
function canAttack(team: Place, target: Place): boolean {
  const targets = placesOf(layerRow(target.layer));
  if (team.layer === RESERVE)
    return target.layer === lowestLayer() && target.position >= 1 && target.position <= targets;
  const isLayerAbove = target.layer === team.layer - 1;
  const lines = linesUp(placesOf(layerRow(team.layer)), targets);
  return isLayerAbove && lines.some(({ from, to }) => from === team.position && to === target.position);
}

const rewardsOfLayer = (layer: number) =>
  `${ITEM}:${SHARD_ITEM}:${8 + 2 * heightOf(layer)},${ITEM}:${SILVER}:${2000 + 400 * heightOf(layer)}`;

onBattle(TOWER_BATTLE, {
  /**
   * The player's team `index` attacks a place. The server decides the battle at once; the client only shows it.
   * `params` is "layer,position,holder": the place, and the team that the player has seen there, as written by
   * `occupantKey`.
   */
  open(context, index, params) {
    const { server, player } = context;
    needOpen(player);
    needOpenHours(context);
    const team = eternalTowerOf(player).teams[index];
    const [layer, position, ...seenHolder] = params.split(',');
    const place = { layer: Number(layer), position: Number(position) };
    need(team && canAttack(team, place), Text.NO_TARGET);
    const holder = occupantOf(server, place);
    need(holder?.uid !== player.uid, Text.OWN_TEAM_STANDS_THERE);
    const isAsSeen = () => seenHolder.join() === occupantKey(holder && teamRecord(server, holder));
    need(!seenHolder.join() || isAsSeen(), Text.HAS_CHANGED);
    useAttempts(context, TOWER_BATTLE);

    const layerBefore = team.layer;
    const { setup, isWon } = attack(server, { uid: player.uid, index }, place);
    const dropStr = isWon ? rewardsOfLayer(place.layer) : '';
    give(context, dropStr);
    if (isWon) countChallenge(context, HOME_TOWER);

    // Sends the result after the reply, as if the client had reported the end of the battle.
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(player);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: TOWER_BATTLE,
      instId: index,
      star: Number(isWon),
      dropStr,
      // Clients ignore the first number.
      params: `0:${layerBefore}:${team.layer}`,
      level,
      exp,
    });
    return setup;
  },
});

on('ProtoCampaign_CampaignTowerForeverWarReportReq', (_request, { player }) => ({
  towerForeverWarReport: eternalTowerOf(player).reports,
}));

// Ranking, shop and computer players

/** The player's team in the highest layer, with its number. */
const bestTeam = ({ teams }: TowerState): [index: string, team: Team] | undefined =>
  Object.entries(teams)
    .filter(([, { layer }]) => layer !== RESERVE)
    .sort(([, a], [, b]) => a.layer - b.layer)[0];

rankBy(RANKING, (player) => {
  const best = bestTeam(eternalTowerOf(player));
  if (!best) return null;
  const [index, { layer }] = best;
  return { score: [BOTTOM - layer, attributesOf(player)[POWER]], shown: Number(index), name: profileOf(player).name };
});
prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Eternal Tower'), days: 7 });

on('ProtoCampaign_CampaignTowerForeverRankReq', (_request, { server, player }) => {
  const places = server.standings.top(RANKING, MOST_RANKED).map((place, i) => ({ ...place, rank: i + 1 }));
  const ownPlace = server.standings.of(RANKING, player.uid);
  if (ownPlace && ownPlace.rank > MOST_RANKED) places.push(ownPlace);
  return {
    towerForeverObj: places.map(({ uid, shown: index, rank }) => ({
      ...teamRecord(server, { uid, index: Number(index) }),
      ranking: rank,
    })),
  };
});

/** Goods with a layer (`fblv`) are only for players who have reached it this season. */
restrictShop(GameDataConfig.SHOP_TYPE_TOWER, ({ player, now }, { fblv: layer }) => {
  const { season: bestSeason, best } = eternalTowerOf(player);
  return !layer || (bestSeason === weekStart(now) && best > 0 && best <= layer);
});

/** Computer players attack a place above their own, or in the lowest layer if they were driven out. */
addHabit(12 * HOUR, (lord, { server, now, random }) => {
  const team = eternalTowerOf(lord).teams[COMPUTER_TEAM];
  if (!team || now >= closesAt(now)) return;
  const attacker = { uid: lord.uid, index: COMPUTER_TEAM };
  const layer = team.layer === RESERVE ? lowestLayer() : team.layer - 1;
  const targets = placesOfTower().filter((place) => place.layer === layer && canAttack(team, place));
  const target = targets[Math.floor(random() * targets.length)];
  if (!target) return;
  const holder = occupantOf(server, target);
  if (holder && !isComputerPlayer(holder.uid)) {
    attack(server, attacker, target);
    return;
  }
  // No player takes part, so power and luck decide without a battle.
  const ownPower = attributesOf(lord)[POWER];
  const enemyPower = holder ? attributesOf(server.playerByUid(holder.uid)!)[POWER] : guardTeam(target).power;
  const isWon = random() * (ownPower + enemyPower) > enemyPower;
  if (isWon) conquerPlace(server, attacker, target);
});
