import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { CityState, Truce } from '../../src/worldmap/cityRules';
import { attributesOf, LEVEL } from '../player/attributes';
import { citiesOf, type City, cityById, cityRow, everyCity, isNormal } from './cities';
import { handOver } from './cityWars';
import { changeOwner, onCity } from './cityOwners';
import { cityRecord, isProtectedFrom, sendCity } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { renewWhenChanged } from '../core/renewals';
import { legionByUid, legionDaily, legionOf, levelRow, needLegion } from '../legion/legions';
import { onMembers } from '../legion/membership';
import { onLegionInfo } from '../legion/legionMessages';
import { need } from '../core/Refusal';
import { numberSetting } from '../core/tables';
import { truceOf } from './truce';
import { waitingIn } from './waitingGroups';
import { isArmyNear, isKnownTo } from './warRules';
import { sendLegionInfo } from '../legion/legion';
import { writeJournal } from '../legion/legionJournal';
import { countLevelMission, onLevelMission } from '../legion/legionLevel';
import { translate } from '../core/translation';
import { territoryOf, restoreDeclarations, mayDeclare, useDeclaration } from './declarations';
import { hasWarJustEnded, rallyRefusal, rally } from './rallies';

// The cities of a legion: the requests with which it declares war on others, calls its members to a city (a rally),
// gives cities up and chooses its main city. Afterwards, what changes for a legion when a war ends or a city has a new
// owner.
//
// Messages call a rally `fire`. `City.called` has the legions that are called to a city.

/** Types of missions for the next legion level: owning cities, and winning city wars. */
const CITIES_MISSION = 1003;
const VICTORIES_MISSION = 1004;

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

const DECLARED_ALREADY_TEXT = 800299;

/** Declares war on a city. With `fire` 1, also calls the legion there if that is possible now. */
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
  const isRallied = fire === 1 && !rallyRefusal(server, legion, city);
  if (isRallied) rally(context, legion, city);
  return { cityId, fire: isRallied };
});

/** Begins or ends a rally. */
on('ProtoFaction_FactionFireOnCityReq', ({ cityId, fireOrNot: mustBegin }, context) => {
  const { server, player } = context;
  const legion = needLegion(context, 'declare');
  const city = needCity(server, cityId);
  need(truceOf(server) !== Truce.ACTIVE, Text.NOT_IN_TRUCE);
  const isRallied = city.called.includes(legion.uid);
  if (mustBegin && !isRallied) {
    // If a war for this city has just ended, the player probably meant that war: refuse, so that his legion is not
    // called to a city at peace.
    need(city.state >= CityState.DECLARED || !hasWarJustEnded(server, city), Text.NO_WAR_HERE);
    const refusal = rallyRefusal(server, legion, city);
    need(!refusal, refusal);
    rally(context, legion, city);
  } else if (!mustBegin && isRallied) {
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

// What changes when a war ends, a city has a new owner, or the legion is dissolved

/** Progress of the mission to own cities of certain grades: the table has "count,grade:grade:…". */
onLevelMission(CITIES_MISSION, (server, legion, { param }) => {
  const grades = param.split(',')[1].split(':').map(Number);
  return citiesOf(server, legion.uid).filter(({ id }) => grades.includes(cityRow(id).cityType)).length;
});

onCity({
  /** Writes the result of a war into the journals of both legions, and counts it for the winner's next level. */
  ended(server, city, { attacker, previousOwner, won, isUnfought }) {
    const attackers = legionByUid(server, attacker);
    const defenders = legionByUid(server, previousOwner);
    const winner = won ? attackers : defenders;
    // Victories over weak opponents count too, since friends could fake any resistance.
    if (winner && !isUnfought) countLevelMission(server, winner, VICTORIES_MISSION);
    // Crusades have a journal entry of their own.
    if (!isNormal(city.id)) return;
    const unfoughtText = translate('Nobody has fought for {s1}.', cityRow(city.id).name);
    const texts = isUnfought ? { attackers: unfoughtText, defenders: unfoughtText } : textsOfWar(city, attacker, won);
    if (attackers) writeJournal(server, attackers, texts.attackers);
    if (defenders) writeJournal(server, defenders, texts.defenders);
  },
  /** A legion that loses its main city has none until it chooses another one. */
  changedHands(server, city, ownerBefore) {
    const loser = legionByUid(server, ownerBefore);
    if (loser && territoryOf(server, loser).mainCity === city.id) territoryOf(server, loser).mainCity = 0;
  },
});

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
  /** The legion is dissolved. */
  ended(server, legion) {
    // Wars for its cities continue, but the cities have no owner from now on.
    for (const city of citiesOf(server, legion.uid))
      if (city.state < CityState.DECLARED) handOver(server, city, 0);
      else changeOwner(server, city, 0);
  },
});
