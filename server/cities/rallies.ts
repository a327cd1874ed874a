import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { CityState } from '../../src/worldmap/cityRules';
import { inviteLegion } from '../social/chat';
import { type City, cityRow, everyCity, isSmall } from './cities';
import { onCity } from './cityOwners';
import { sendCity } from './cityRecords';
import { isRecent } from '../core/freshChange';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { type Legion, legionDaily, levelRow } from '../legion/legions';
import { sendToLegion } from '../legion/legionMessages';
import { profileOf } from '../player/profile';
import { numberSetting } from '../core/tables';

// Calls of a legion to a city: its members see a mark on the city, a chat message and a notice.

const RALLY_CHAT_LINE = 7;
const RALLY_NOTICE = 1002;

/** When the last war for each city ended, in server seconds. */
const lastWarEnd = new WeakMap<City, number>();

onCity({ ended: (server, city) => void lastWarEnd.set(city, server.now) });

/** Whether a war for the city has ended so recently that players may not have noticed. */
export const hasWarJustEnded = (server: GameServer, city: City): boolean =>
  isRecent(lastWarEnd.get(city) ?? 0, server.now);

/** Id of the text that says why the legion cannot be called to the city; 0 if it can. */
export function rallyRefusal(server: GameServer, legion: Legion, city: City): TextId {
  const calledCities = everyCity(server).filter(({ called }) => called.includes(legion.uid));
  if (calledCities.length >= numberSetting(Setting.MOST_RALLIED)) return Text.TOO_MANY_RALLIES;
  const { rallies: ralliesToday = 0 } = legionDaily(server, legion.uid);
  if (ralliesToday >= levelRow(legion).fire) return Text.NO_RALLIES_LEFT;
  const needsDeclaration = !isSmall(city) && city.state < CityState.DECLARED;
  return needsDeclaration ? Text.DECLARE_FIRST : 0;
}

/** Calls the legion to a city: marks the city for the members, and invites them by a chat message and a notice. */
export function rally(context: Context, legion: Legion, city: City): void {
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
