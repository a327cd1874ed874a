import type { Connection } from '../../server/core/Connection';
import type { GameServer } from '../../server/core/GameServer';
import type { Player } from '../../server/core/Player';
import { markChangesForSaving } from '../../server/core/atOnce';
import { onAnswered } from '../../server/core/handlers';
import { Proto, type RequestName } from '../../src/proto/Proto';

/**
 * Requests that the tests never lose. The client repeats logins and settings itself. The others only ask for data, and
 * at most create the records of a new day.
 */
const NOT_TESTED = /(Login|SystemConfiguration|Info|GetTeam|Rank|LackOfResource)Req$/;

/** Calls `onChanged` after each request that has changed something, while the request can still be refused. */
export function onChange(onChanged: (player: Player, name: RequestName) => void): void {
  for (const name of Object.keys(Proto.API) as RequestName[])
    if (!NOT_TESTED.test(name))
      onAnswered(name, ({ player }) => void (markChangesForSaving() && onChanged(player, name)));
}

/** Breaks the player's connections. Some close at once. Others stay open but silent, which the client notices later. */
export function loseConnection(server: GameServer, player: Player, random: () => number): void {
  const lose = (connection: Connection) =>
    random() < 0.85
      ? connection.cut()
      : Object.assign(connection, { sendEncoded() {}, receive: () => Promise.resolve() });
  for (const connection of server.everyone) if (connection.player === player) lose(connection);
}
