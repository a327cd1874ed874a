import { GameConfig } from '../../src/core/GameConfig';
import { Platform } from '../../src/core/Platform';
import { attributesOf, LEVEL, refreshStamina, WORLD_LEVEL } from '../player/attributes';
import { jointStrikes } from '../battle/battles';
import { automaticState } from '../home/builders';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { lineupsOf } from '../heroes/lineups';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { countPower, heroesOf, openReached } from '../heroes/heroes';
import { landsOf } from '../home/city';
import { OWN_REALM } from '../field/realms';
import { phantomCards, phantomRecord } from '../heroes/phantoms';
import type { Player } from '../core/Player';
import { learnsByTraining, profileOf } from '../player/profile';
import { bagOf } from '../player/rewards';
import { WAR_MAPS_OPEN_AT, seasonAtLogin } from '../core/season';
import { teamsOf } from '../heroes/teams';
import { templeAtLogin } from '../temple/temple';
import { officeOf } from '../cities/seats';
import { table } from '../core/tables';
import { tutorialOf } from '../player/tutorial';
import { levelOfServer, worldLevel } from '../lords/worldLevel';
import { resetAtLogin } from '../cities/counterattackRequests';

/** Something to raise heroes, reputation and military rank with, and a few boxes to open. */
const FIRST_ITEMS = { 20078: 12, 20091: 24, 20092: 30, 30101: 2, 30103: 1, 30116: 3 };
const FIRST_HARVEST = 3600;
const LONGEST_PLACE = 40;

/** Whoever is led through his first steps grows from the lowest level on, and finds ripe fields. */
function beginSmall(player: Player): void {
  attributesOf(player)[LEVEL] = 1;
  for (const land of Object.values(landsOf(player))) land.harvested -= FIRST_HARVEST;
}

// Other pages may log in with long certificates.
allowLongTexts('ProtoPlayer_PlayerLoginReq', 10_000);
on('ProtoPlayer_PlayerLoginReq', ({ edition, loginAdd }, context) => {
  const { player, server, now } = context;
  const own = profileOf(player);
  if (!own.logins++) {
    Object.assign(bagOf(player), FIRST_ITEMS);
    if (server.tutorial) beginSmall(player);
  }
  // A page can say what it likes, but only once: whoever comes by another channel later keeps the rules that he knows.
  own.edition = [own.edition, edition].find((channel) => server.editions.includes(channel!)) ?? server.editions[0];
  for (const hero of Object.values(heroesOf(player))) openReached(player, hero);
  own.place = loginAdd.slice(0, LONGEST_PLACE);
  refreshStamina(player, now);
  const power = countPower(player);
  const lessons = tutorialOf(player, server);
  return {
    serverTime: now,
    playerUid: player.uid,
    name: own.name,
    icon: own.icon,
    level: attributesOf(player)[LEVEL],
    serverId: OWN_REALM,
    serverOpenTimestamp: server.openedAt,
    createtime: player.record.created,
    worldLv: worldLevel(server),
    serverLv: levelOfServer(server).minLv,
    guideStep: lessons.step,
    guideDone: lessons.done.join(),
    guideType: 1,
    edition: String(own.edition ?? 0),
    zone: String(GameConfig.serverZone),
    oper: learnsByTraining(player) ? Platform.TAVO : edition || 1,
    tempVer: Number([...table('VERSION').keys()][0]),
    posLv: officeOf(player).rank,
    maxAssist: jointStrikes(player).best,
    treasureStatus: 0,
    batsetupList: teamsOf(player),
    phantomBodyInfo: Object.values(phantomCards(player)).map(phantomRecord),
    maxFivePower: power,
    goldcost: deedCountsOf(player)[Deed.SPENT] ?? 0,
    lineup: lineupsOf(context),
    isNew: own.logins === 1,
    quilloGift: !!own.hasFollowGift,
    bindPhoneState: own.hasPhoneGift ? 1 : 0,
    ...templeAtLogin(player),
    ...automaticState(context),
    ...seasonAtLogin(server, player),
    ...resetAtLogin(server, player),
    customMap: { crossFactionKingStartTime: String(WAR_MAPS_OPEN_AT) },
  };
});

on('ProtoPlayer_PlayerHeartbeatReq', (_request, { now }) => ({ serverTimestamp: now }));

on('ProtoPlayer_PlayerSyncLocalAttrReq', (_request, { player, server, now }) => {
  refreshStamina(player, now);
  return { attrs: { ...attributesOf(player), [WORLD_LEVEL]: worldLevel(server) } };
});
