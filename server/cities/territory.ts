import { HOUR } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text, type TextId } from '../../src/core/texts';
import { CAPITAL, CityState, Truce } from '../../src/worldmap/cityRules';
import { attributesOf, LEVEL } from '../player/attributes';
import { addSharedSource, onBasicBonus, onBonus } from '../player/bonuses';
import { inviteLegion } from '../social/chat';
import {
  changeOwner,
  citiesOf,
  type City,
  cityById,
  cityRecord,
  cityRow,
  declareWar,
  everyCity,
  handOver,
  isNormal,
  isProtectedFrom,
  isSmall,
  onCity,
  sendCity,
} from './cities';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isRecent } from '../core/freshChange';
import { on } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import {
  type Legion,
  legionByUid,
  legionDaily,
  legionOf,
  levelRow,
  membershipOf,
  needLegion,
  ofLegion,
  onLegionInfo,
  onMembers,
  sendToLegion,
} from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import { truceOf } from './truce';
import { waitingIn } from './waitingGroups';
import { isArmyNear, isKnownTo } from './warRules';
import { sendLegionInfo } from '../legion/legion';
import { writeJournal } from '../legion/legionJournal';
import { countLevelMission, onLevelMission } from '../legion/legionLevel';
import { translate } from '../core/translation';

// The cities of a legion: how it declares war on others, calls its members to a city, gives cities up and chooses its
// main city

const DECLARED_ALREADY_TEXT = 800299;
/** Types of missions for the next legion level: owning cities, and winning city wars. */
const CITIES_MISSION = 1003;
const VICTORIES_MISSION = 1004;
const RALLY_CHAT_LINE = 7;
const RALLY_NOTICE = 1002;
const WAR_NOTICE = 1023;
const SECONDS_PER_DECLARATION = 8 * HOUR;

const territoryOf = (server: GameServer, { uid }: Legion) =>
  ofLegion(server, uid, 'territory', () => ({
    /** Number of declarations of war that are used up, and when the next one becomes available again. */
    declared: 0,
    nextAt: 0,
    mainCity: 0,
    mainCityUntil: 0,
  }));

/**
 * Returns the legion's record, after restoring the declarations of war that have become available since the last call.
 */
function restoreDeclarations(server: GameServer, legion: Legion) {
  const territory = territoryOf(server, legion);
  while (territory.declared && territory.nextAt <= server.now) {
    territory.declared--;
    territory.nextAt += SECONDS_PER_DECLARATION;
  }
  return territory;
}

onLegionInfo(({ server }, legion) => {
  const { declared, nextAt, mainCity, mainCityUntil } = restoreDeclarations(server, legion);
  return {
    declareWarTimesLeft: Math.max(0, levelRow(legion).declareWar - declared),
    nextDeclareWarTime: declared ? nextAt : 0,
    cityNum: citiesOf(server, legion.uid).length,
    mainCityId: mainCity,
    mainCityResetTime: mainCityUntil,
    fireTimes: legionDaily(server, legion.uid).rallies ?? 0,
  };
});

on('ProtoFaction_FactionGetAllCityInfoReq', (_request, { server, player }) => ({
  citys: everyCity(server).map((city) => ({
    ...cityRecord(server, player, city),
    autoPlayerStr: JSON.stringify(waitingIn(server, city)),
  })),
}));
// Sends the cities again when the player's legion changes, since calls to cities and protected cities differ between
// legions.
renewWhenChanged('ProtoFaction_FactionGetAllCityInfoReq', (context) => legionOf(context)?.uid);

/** Returns the city that a request names. Refuses goals of crusades, which no legion can own. */
function needCity(server: GameServer, id: number): City {
  const city = cityById(server, id);
  need(city && isNormal(id));
  return city;
}

// Declaring war on cities, and calling the legion to a city (a rally)

/** Whether the legion may declare war on the city now. The same rules hold for the legions of computer players. */
export function mayDeclare(server: GameServer, legion: Legion, city: City): boolean {
  // Small cities are attacked without a declaration, and legions never fight for capitals.
  const needsDeclaration = !isSmall(city) && cityRow(city.id).cityType < CAPITAL;
  const isAtPeace = city.state === CityState.PEACE && !isProtectedFrom(server, city, legion.uid);
  if (!needsDeclaration || !isAtPeace || city.owner === legion.uid) return false;
  const hasDeclarationLeft = restoreDeclarations(server, legion).declared < levelRow(legion).declareWar;
  return hasDeclarationLeft && truceOf(server) === Truce.NONE && !isArmyNear(server, city);
}

/** Declares war on the city, which uses up one of the legion's declarations, and notifies the owner's legion. */
export function useDeclaration(server: GameServer, legion: Legion, city: City): void {
  const territory = restoreDeclarations(server, legion);
  // Used declarations come back one after the other. The time for the next one is already running if others are used
  // up.
  if (!territory.declared) territory.nextAt = Math.floor(server.now) + SECONDS_PER_DECLARATION;
  territory.declared++;
  declareWar(server, city, legion);
  sendLegionInfo(server, legion);
  const ownerLegion = legionByUid(server, city.owner);
  const notice = { noticeId: WAR_NOTICE, textParams: [legion.name, cityRow(city.id).name] };
  if (ownerLegion) sendToLegion(server, ownerLegion, (member) => member.push('ProtoChat_ChatPushNoticeReq', notice));
}

on('ProtoFaction_FactionDeclareWarReq', ({ cityId, fire }, context) => {
  const { server, player } = context;
  const legion = needLegion(context, 'declare');
  const city = needCity(server, cityId);
  need(truceOf(server) === Truce.NONE, Text.NOT_IN_TRUCE);
  need(attributesOf(player)[LEVEL] >= numberSetting(Setting.WAR_FROM_LEVEL));
  need(city.state < CityState.DECLARED, city.attacker === legion.uid ? Text.HAS_CHANGED : DECLARED_ALREADY_TEXT);
  need(!isArmyNear(server, city), Text.LAND_ATTACKS_SOON);
  need(!isProtectedFrom(server, city, legion.uid), Text.CITY_PROTECTED);
  need(isKnownTo(server, legion, city) && mayDeclare(server, legion, city));
  useDeclaration(server, legion, city);
  const rallies = fire === 1 && rallyRefusal(server, legion, city) === 0;
  if (rallies) rally(context, legion, city);
  return { cityId, fire: rallies };
});

/** When the last war for each city ended, in server seconds. */
const lastWarEnd = new WeakMap<City, number>();

/** Id of the text that says why the legion cannot be called to the city; 0 if it can. */
function rallyRefusal(server: GameServer, legion: Legion, city: City): TextId {
  const calledCities = everyCity(server).filter(({ called }) => called.includes(legion.uid));
  if (calledCities.length >= numberSetting(Setting.MOST_RALLIED)) return Text.TOO_MANY_RALLIES;
  const { rallies: ralliesToday = 0 } = legionDaily(server, legion.uid);
  if (ralliesToday >= levelRow(legion).fire) return Text.NO_RALLIES_LEFT;
  const needsDeclaration = !isSmall(city) && city.state < CityState.DECLARED;
  return needsDeclaration ? Text.DECLARE_FIRST : 0;
}

/** Calls the legion to a city: marks the city for the members, and invites them by a chat message and a notice. */
function rally(context: Context, legion: Legion, city: City): void {
  const { server, player } = context;
  const today = legionDaily(server, legion.uid);
  today.rallies = (today.rallies ?? 0) + 1;
  city.called.push(legion.uid);
  sendCity(server, city);
  const { name } = cityRow(city.id);
  const body = { fireTimes: today.rallies, cityId: city.id, playerUid: player.uid };
  sendToLegion(server, legion, (member) => member.push('ProtoFaction_FactionFireOnCityReq', body));
  inviteLegion(context, legion, RALLY_CHAT_LINE, [city.id], [name]);
  const notice = {
    noticeId: RALLY_NOTICE,
    noticeParam: `${legion.uid},${city.id}`,
    textParams: [profileOf(player).name, name],
  };
  sendToLegion(server, legion, (member) => {
    if (member.player !== player) member.push('ProtoChat_ChatPushNoticeReq', notice);
  });
}

/** Calls the legion to a city (`fireOrNot`), or ends the call. */
on('ProtoFaction_FactionFireOnCityReq', ({ cityId, fireOrNot: calls }, context) => {
  const { server, player } = context;
  const legion = needLegion(context, 'declare');
  const city = needCity(server, cityId);
  need(truceOf(server) !== Truce.ACTIVE, Text.NOT_IN_TRUCE);
  const isCalled = city.called.includes(legion.uid);
  if (calls && !isCalled) {
    // If a war for this city has just ended, the player probably meant that war: refuse, so that his legion is not
    // called to a city at peace.
    need(city.state >= CityState.DECLARED || !isRecent(lastWarEnd.get(city) ?? 0, server.now), Text.NO_WAR_HERE);
    const refusal = rallyRefusal(server, legion, city);
    need(!refusal, refusal);
    rally(context, legion, city);
  } else if (!calls && isCalled) {
    city.called = city.called.filter((uid) => uid !== legion.uid);
    sendCity(server, city);
  }
  return { fireTimes: legionDaily(server, legion.uid).rallies ?? 0, cityId, playerUid: player.uid };
});

// Giving up cities, and the legion's main city

on('ProtoFaction_FactionGiveUpCityReq', ({ cityId }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'drop');
  const city = needCity(server, cityId);
  need(city.owner === legion.uid && truceOf(server) !== Truce.ACTIVE);
  need(city.state < CityState.DECLARED, Text.NOT_DURING_WAR);
  handOver(server, city, 0);
  writeJournal(server, legion, translate('We have given up {s1}.', cityRow(cityId).name));
  sendLegionInfo(server, legion);
});

on('ProtoFaction_FactionSetMainCityReq', ({ cityId }, context) => {
  const { server } = context;
  const legion = needLegion(context, 'SetPower');
  const territory = territoryOf(server, legion);
  need(needCity(server, cityId).owner === legion.uid && territory.mainCity !== cityId);
  need(territory.mainCityUntil <= server.now, Text.LIMIT_OF_TODAY);
  Object.assign(territory, {
    mainCity: cityId,
    mainCityUntil: Math.floor(server.now) + numberSetting(Setting.MAIN_CITY_PAUSE),
  });
  sendLegionInfo(server, legion);
  return { cityId, random: 0, resetTime: territory.mainCityUntil };
});

// Bonuses that each city gives to the members of its legion

const cityBonusOf = (player: Player) =>
  player.slice('cityBonus', (): { text: string; yields?: string } => ({ text: '' }));
onBasicBonus(addSharedSource((player) => (membershipOf(player).legion ? cityBonusOf(player).text : '')));
onBonus('city', (player) => (membershipOf(player).legion ? (cityBonusOf(player).yields ?? '') : ''));

/**
 * Bonus for the yield of a member's own buildings, as "attribute_share_0,…". It depends on his post in the legion and
 * on the legion's fame.
 */
const yieldBonus = (legion: Legion, uid: number): string =>
  splitList(row('FACTION_FAME', legion.fame)?.[`BuildingLevy${legion.members[uid].job}`])
    .map((pair) => pair.split(':').map(Number))
    .map(([item, share]) => `m${GameDataConfig.changeItemIDToObject(item)}_${share}_0`)
    .join();

/**
 * Stores the bonuses of the legion's cities for its members. Must run after each change of the legion's cities or of a
 * member's post in the legion.
 */
export function updateCityBonuses(server: GameServer, legion: Legion): void {
  // The table has "attribute:percent:points"; a stored bonus is "attribute_share_points" with hundredths of a percent.
  const attributeBonuses = citiesOf(server, legion.uid)
    .map(({ id }) => cityRow(id).buff.split(':'))
    .map(([attribute, percent, points]) => `${attribute}_${100 * Number(percent)}_${points}`)
    .join(',');
  for (const uid of Object.keys(legion.members).map(Number)) {
    // Computer players get no bonuses from cities, since they become stronger by rules of their own.
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (!player) continue;
    const yields = yieldBonus(legion, uid);
    const stored = cityBonusOf(player);
    const hasChanged = stored.text !== attributeBonuses || stored.yields !== yields;
    if (hasChanged) Object.assign(stored, { text: attributeBonuses, yields });
  }
}

/** Progress of the mission to own cities of certain grades: the table has "count,grade:grade:…". */
onLevelMission(CITIES_MISSION, (server, legion, { param }) => {
  const grades = param.split(',')[1].split(':').map(Number);
  return citiesOf(server, legion.uid).filter(({ id }) => grades.includes(cityRow(id).cityType)).length;
});

onCity({
  /** Writes the result of a war into the journals of both legions, and counts it for the winner's next level. */
  ended(server, city, { attacker, previousOwner, won, isUnfought }) {
    lastWarEnd.set(city, server.now);
    const attackers = legionByUid(server, attacker);
    const defenders = legionByUid(server, previousOwner);
    const winner = won ? attackers : defenders;
    // Victories over weak opponents count too, since friends could fake any resistance.
    if (winner && !isUnfought) countLevelMission(server, winner, VICTORIES_MISSION);
    // Crusades have a journal entry of their own.
    if (!isNormal(city.id)) return;
    const texts = isUnfought ? textsOfUnfoughtWar(city) : textsOfWar(city, attacker, won);
    if (attackers) writeJournal(server, attackers, texts.attackers);
    if (defenders) writeJournal(server, defenders, texts.defenders);
  },
  /** Updates the main city of the former owner, and the bonuses that both legions have from their cities. */
  changedHands(server, city, before) {
    const loser = legionByUid(server, before);
    if (loser && territoryOf(server, loser).mainCity === city.id) territoryOf(server, loser).mainCity = 0;
    for (const uid of [before, city.owner]) {
      const legion = legionByUid(server, uid);
      if (legion) updateCityBonuses(server, legion);
    }
  },
});

function textsOfUnfoughtWar({ id }: City) {
  const text = translate('Nobody has fought for {s1}.', cityRow(id).name);
  return { attackers: text, defenders: text };
}

/** Texts about the result of a war for the journals of both legions. */
function textsOfWar({ id, owner }: City, attacker: number, hasAttackerWon: boolean) {
  const { name } = cityRow(id);
  if (!hasAttackerWon)
    return {
      attackers: translate('Our attack on {s1} has failed.', name),
      defenders: translate('We have held {s1}.', name),
    };
  // A legion without room for the city or a road to it does not get the city that it has won.
  const isTaken = owner === attacker;
  return {
    attackers: isTaken ? translate('{s1} is ours.', name) : translate('We have freed {s1}.', name),
    defenders: translate('We have lost the battle for {s1}.', name),
  };
}

onMembers({
  entered: (server, legion) => updateCityBonuses(server, legion),
  ended(server, legion) {
    // Wars for the cities of the dissolved legion continue, but the cities have no owner from now on.
    for (const city of citiesOf(server, legion.uid))
      if (city.state < CityState.DECLARED) handOver(server, city, 0);
      else changeOwner(server, city, 0);
  },
});
