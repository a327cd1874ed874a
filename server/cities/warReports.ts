import { Party } from '../../src/citywar/war/lineRules';
import type { RequestName } from '../../src/proto/Proto';
import { type City, cityById, cityRow } from './cities';
import type { GameServer } from '../core/GameServer';
import { type Fighter, BATTLE_LINES, Lines } from './lines';
import { legionByUid } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { translate } from '../core/translation';

// Messages to players who watch a city war, and reports to players who have fought in it.

/** Template of the report that is sent by mail after a war. */
const WAR_REPORT_TEMPLATE = 1001;

/** The city whose war each player has opened last. */
export const watchedCityIds = new WeakMap<Player, number>();

/** Sends a message to all players who watch the war. `except`: a player who does not receive it. */
export function sendToWatchers(server: GameServer, city: City, name: RequestName, news: object, except?: Player): void {
  const connections = [...server.everyone].filter(
    ({ player }) => player && player !== except && watchedCityIds.get(player) === city.id,
  );
  server.pushTo(connections, name, news);
}

/** Forgets which players watch the war. Clients close the window of the war themselves when they receive its result. */
export function forgetWatchers(server: GameServer, { id }: City): void {
  for (const { player } of server.everyone)
    if (player && watchedCityIds.get(player) === id) watchedCityIds.delete(player);
}

/** The city whose war the player watches. */
export const watchedCity = (server: GameServer, player: Player): City | null =>
  cityById(server, watchedCityIds.get(player) ?? 0);

/** Counts a duel for the player. `at`: 0 for a victory, 1 for a defeat. */
export function countDuel(city: City, { player }: Fighter, at: 0 | 1): void {
  const fought = (city.fought ??= {});
  if (player && !isComputerPlayer(player)) (fought[player] ??= [0, 0])[at]++;
}

/** Sends a report by mail to every player whose groups have fought in the war. */
export function sendWarReport(server: GameServer, { id, owner, fought = {} }: City): void {
  const { name } = cityRow(id);
  const holder =
    legionByUid(server, owner)?.name.replaceAll(',', ' ') ?? (owner ? translate('the land') : translate('nobody'));
  for (const [uid, counts] of Object.entries(fought))
    sendMail(server, server.playerByUid(Number(uid))!, {
      kind: MailKind.REPORT,
      template: WAR_REPORT_TEMPLATE,
      title: name,
      text: [name, ...counts, holder].join(),
      sender: translate('Your captains'),
    });
}

/** The skills that each legion has used in this war, as clients receive them. */
export const techOf = (server: GameServer, { skills = {} }: City) =>
  Object.fromEntries(
    Object.entries(skills).map(([legion, { uses, own, props, rest }]) => [
      legion,
      {
        pubUseInfo: uses,
        selfUseInfo: own,
        selfName: Object.fromEntries(
          Object.keys(own).map((uid) => [uid, profileOf(server.playerByUid(Number(uid))!).name]),
        ),
        prop: props.join(','),
        strMap: { fatigueData: rest },
      },
    ]),
  );

export const waitingOn = ({ waiting }: Lines, party: Party, line: number) =>
  waiting.filter((one) => one.party === party && one.atLine === line);

export function groupCounts(lines: Lines) {
  const defenders = lines.fightersOf(Party.DEFENCE);
  const [attack, defence] = [Party.ATTACK, Party.DEFENCE].map((party) =>
    BATTLE_LINES.map((line) => waitingOn(lines, party, line).length),
  );
  return {
    atkGroupNum: lines.fightersOf(Party.ATTACK).length,
    defPlayerNum: defenders.filter(({ type }) => type).length,
    defNpcGroupNum: defenders.filter(({ type }) => !type).length,
    atkGroupsStandby1: attack[0],
    atkGroupsStandby2: attack[1],
    atkGroupsStandby3: attack[2],
    defGroupsStandby1: defence[0],
    defGroupsStandby2: defence[1],
    defGroupsStandby3: defence[2],
  };
}

const lastSentCounts = new WeakMap<City, string>();

/** Sends the numbers of groups if they have changed. `isBuff`: a skill has added groups; clients animate the change. */
export function sendCounts(server: GameServer, city: City, lines: Lines, isBuff = false): void {
  const news = groupCounts(lines);
  const text = Object.values(news).join();
  if (lastSentCounts.get(city) === text) return;
  lastSentCounts.set(city, text);
  sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadGroupNumReq', { ...news, isBuff });
}
