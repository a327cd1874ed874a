import { Party } from '../../src/citywar/war/lineRules';
import type { RequestName } from '../../src/proto/Proto';
import { type City, cityById, cityRow } from './cities';
import type { GameServer } from '../core/GameServer';
import { BATTLE_LINES, Lines } from './lines';
import { type Fighter, isGuard } from './Fighter';
import { legionByUid } from '../legion/legions';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { existingPlayer, type Player } from '../core/Player';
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

/** Places of the numbers in an entry of `City.fought`. */
export enum DuelResult {
  WON,
  LOST,
}

/** Counts a duel for the player whose group has fought it, for his report after the war. */
export function countDuel(city: City, { player }: Fighter, result: DuelResult): void {
  const fought = (city.fought ??= {});
  if (player && !isComputerPlayer(player)) (fought[player] ??= [0, 0])[result]++;
}

/** Sends a report by mail to every player whose groups have fought in the war. */
export function sendWarReport(server: GameServer, { id, owner, fought = {} }: City): void {
  const { name } = cityRow(id);
  // Commas separate the parts of the report's text.
  const ownerName = legionByUid(server, owner)?.name.replaceAll(',', ' ');
  const nameWithoutLegion = owner ? translate('the land') : translate('nobody');
  for (const [uid, duelCounts] of Object.entries(fought))
    sendMail(server, existingPlayer(server, Number(uid)), {
      kind: MailKind.REPORT,
      // `title` and `text` contain the values for the placeholders of the template.
      template: WAR_REPORT_TEMPLATE,
      title: name,
      text: [name, ...duelCounts, ownerName ?? nameWithoutLegion].join(),
      sender: translate('Your captains'),
    });
}

/** The skills that each legion has used in this war, as clients receive them. */
export const techOf = (server: GameServer, { skills = {} }: City) =>
  Object.fromEntries(
    Object.entries(skills).map(([legion, { uses, own: usesByMember, props, rest }]) => [
      legion,
      {
        pubUseInfo: uses,
        selfUseInfo: usesByMember,
        selfName: Object.fromEntries(
          Object.keys(usesByMember).map((uid) => [uid, profileOf(existingPlayer(server, Number(uid))).name]),
        ),
        prop: props.join(','),
        strMap: { fatigueData: rest },
      },
    ]),
  );

/** Groups of one side that wait to enter a battle line. */
export const waitingOn = ({ waiting }: Lines, party: Party, line: number) =>
  waiting.filter((fighter) => fighter.party === party && fighter.atLine === line);

/** Numbers of groups on both sides: in all, and waiting for each of the three battle lines. */
export function groupCounts(lines: Lines) {
  const defenders = lines.fightersOf(Party.DEFENCE);
  const guards = defenders.filter(isGuard);
  const waitingByLine = (party: Party) => BATTLE_LINES.map((line) => waitingOn(lines, party, line).length);
  const attackersWaiting = waitingByLine(Party.ATTACK);
  const defendersWaiting = waitingByLine(Party.DEFENCE);
  return {
    atkGroupNum: lines.fightersOf(Party.ATTACK).length,
    defPlayerNum: defenders.length - guards.length,
    defNpcGroupNum: guards.length,
    atkGroupsStandby1: attackersWaiting[0],
    atkGroupsStandby2: attackersWaiting[1],
    atkGroupsStandby3: attackersWaiting[2],
    defGroupsStandby1: defendersWaiting[0],
    defGroupsStandby2: defendersWaiting[1],
    defGroupsStandby3: defendersWaiting[2],
  };
}

const lastSentCounts = new WeakMap<City, string>();

/** Sends the numbers of groups if they have changed. `isBuff`: a skill has added groups; clients animate the change. */
export function sendCounts(server: GameServer, city: City, lines: Lines, { isBuff = false } = {}): void {
  const counts = groupCounts(lines);
  const text = Object.values(counts).join();
  if (lastSentCounts.get(city) === text) return;
  lastSentCounts.set(city, text);
  sendToWatchers(server, city, 'ProtoCityWar_CityWarBroadGroupNumReq', { ...counts, isBuff });
}
