import type { Connection } from '../../server/core/Connection';
import type { GameServer } from '../../server/core/GameServer';
import type { Player } from '../../server/core/Player';
import { notifyChanges } from '../../server/core/atOnce';
import { onAnswered } from '../../server/core/handlers';
import { Proto, type RequestName } from '../../src/proto/Proto';

/** Logins are lost by themselves, settings are kept here, too. Whoever asks for the first time on a day finds new records. */
const LEFT_OUT = /(Login|SystemConfiguration|Info|GetTeam|Rank|LackOfResource)Req$/;

/** Tells of each request that has changed something, while it can still be refused. */
export function onChange(look: (player: Player, name: RequestName) => void): void {
  for (const name of Object.keys(Proto.API) as RequestName[])
    if (!LEFT_OUT.test(name)) onAnswered(name, ({ player }) => void (notifyChanges() && look(player, name)));
}

/** Some lines end, others fall silent: it takes the client a while to see that. */
export function loseLine(server: GameServer, player: Player, random: () => number): void {
  const lose = (line: Connection) =>
    random() < 0.85 ? line.cut() : Object.assign(line, { deliver() {}, receive: () => Promise.resolve() });
  for (const line of server.everyone) if (line.player === player) lose(line);
}
