import { GameConfig } from '../../src/core/GameConfig';
import { Platform } from '../../src/core/Platform';
import { attributesOf, LEVEL, refreshStamina, WORLD_LEVEL } from '../player/attributes';
import { automaticState } from '../home/builders';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { lineupsOf } from '../heroes/lineups';
import { on } from '../core/handlers';
import { allowLongTexts } from '../core/lengths';
import { heroesOf } from '../heroes/heroes';
import { openReachedSkills } from '../heroes/heroSkills';
import { landsOf } from '../home/city';
import { OWN_REALM } from '../field/realms';
import { phantomCards, phantomRecord } from '../heroes/phantoms';
import { learnsByTraining, profileOf } from '../player/profile';
import { bagOf } from '../player/rewards';
import { seasonAtLogin } from '../core/season';
import { WAR_MAPS_OPEN_AT } from '../core/warCalendar';
import { teamsOf } from '../heroes/teams';
import { templeAtLogin } from '../temple/temple';
import { officeOf } from '../cities/seats';
import { table } from '../core/tables';
import { tutorialOf } from '../player/tutorial';
import { levelOfServer, worldLevel } from '../lords/worldLevel';
import { resetAtLogin } from '../cities/cityResets';
import { countPower } from '../heroes/heroPower';
import { jointStrikes } from '../battle/battleResults';

// The login: what the client needs to know about the player and the server before it shows the game

/** Items for raising heroes, reputation and military rank, and a few boxes to open. */
const FIRST_ITEMS = { 20078: 12, 20091: 24, 20092: 30, 30101: 2, 30103: 1, 30116: 3 };
const SECONDS_SINCE_HARVEST = 3600;
const MAX_PLACE_LETTERS = 40;

// Some pages send a long certificate with the login.
allowLongTexts('ProtoPlayer_PlayerLoginReq', 10_000);
on('ProtoPlayer_PlayerLoginReq', ({ edition, loginAdd }, context) => {
  const { player, server, now } = context;
  const profile = profileOf(player);
  if (!profile.logins++) {
    Object.assign(bagOf(player), FIRST_ITEMS);
    if (server.tutorial) {
      // These players begin at level 1, with fields that are ready for harvest.
      attributesOf(player)[LEVEL] = 1;
      for (const land of Object.values(landsOf(player))) land.harvested -= SECONDS_SINCE_HARVEST;
    }
  }

  // A page can report any distribution channel (platform through which the game is offered), but only the first one
  // counts: a player who later uses another channel keeps the rules of the first.
  profile.edition =
    [profile.edition, edition].find((channel) => server.editions.includes(channel!)) ?? server.editions[0];

  for (const hero of Object.values(heroesOf(player))) openReachedSkills(player, hero);
  profile.place = loginAdd.slice(0, MAX_PLACE_LETTERS);
  refreshStamina(player, now);
  const power = countPower(player);
  const tutorial = tutorialOf(player, server);

  return {
    serverTime: now,
    playerUid: player.uid,
    name: profile.name,
    icon: profile.icon,
    level: attributesOf(player)[LEVEL],
    serverId: OWN_REALM,
    serverOpenTimestamp: server.openedAt,
    createtime: player.record.created,
    worldLv: worldLevel(server),
    serverLv: levelOfServer(server).minLv,
    guideStep: tutorial.step,
    guideDone: tutorial.done.join(),
    guideType: 1,
    edition: String(profile.edition ?? 0),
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
    isNew: profile.logins === 1,
    quilloGift: !!profile.hasFollowGift,
    bindPhoneState: profile.hasPhoneGift ? 1 : 0,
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
