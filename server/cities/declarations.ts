import { HOUR } from '../../src/core/day';
import { CAPITAL, CityState, Truce } from '../../src/worldmap/cityRules';
import { type City, cityRow, isSmall } from './cities';
import { declareWar } from './cityWars';
import { isProtectedFrom } from './cityRecords';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionByUid, levelRow, ofLegion } from '../legion/legions';
import { sendToLegion } from '../legion/legionMessages';
import { truceOf } from './truce';
import { isArmyNear } from './warRules';
import { sendLegionInfo } from '../legion/legion';

// Declarations of war. A legion has a number of them, and each one comes back some hours after its use.

const WAR_NOTICE = 1023;
const SECONDS_PER_DECLARATION = 8 * HOUR;

export const territoryOf = (server: GameServer, { uid }: Legion) =>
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
export function restoreDeclarations(server: GameServer, legion: Legion) {
  const territory = territoryOf(server, legion);
  while (territory.declared && territory.nextAt <= server.now) {
    territory.declared--;
    territory.nextAt += SECONDS_PER_DECLARATION;
  }
  return territory;
}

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
