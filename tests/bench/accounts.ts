import { allOrNothing } from '../../server/core/atOnce';
import { Context } from '../../server/core/Context';
import { answerRequest, runBeforeHandlers, addFollowingChanges, sendAtLogin } from '../../server/core/handlers';
import { hashPassword } from '../../server/core/passwords';
import type { Player } from '../../server/core/Player';
import { graceOf } from '../../server/court/court';
import { everyLegion, isLegionFull, type Legion } from '../../server/legion/legions';
import { addMember, foundLegion } from '../../server/legion/membership';
import { startServer } from '../../server/main';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import type { RequestName } from '../../src/proto/Proto';
import { partOf } from '../../src/core/testing/partOf';

const FEW = 300;
const MANY = 20_000;
const CALLS = 200;
const HIGH_LEVEL = 60;
const PASSWORD = 'secret';

const median = (all: number[]) => all.sort((a, b) => a - b)[all.length >> 1];

/**
 * Measures how long frequent requests take, including the messages that follow the reply: in a new world, and in a
 * world with thousands of players.
 */
export async function run(): Promise<string[]> {
  const server = await startServer();
  const secret = hashPassword(PASSWORD);
  const players: Player[] = [];
  let legion: Legion | undefined;

  const join = (count: number) => {
    const first = players.length;
    for (let i = first; i < count; i++) {
      const request = { passport: `player${i}`, password: PASSWORD } as never;
      players.push(server.login(partOf({ address: '' }), request, '', secret));
    }
    players.slice(first).forEach((player, i) => {
      Object.assign(attributesOf(player), { [LEVEL]: HIGH_LEVEL, [GOLD]: 1e6 });
      if (legion && !isLegionFull(legion)) addMember(server, legion, player);
      else legion = foundLegion(server, player, { name: `Legion ${first + i}`, tag: 'WLV', flag: '1100:1:#ffffff' });
      if (i % 2) graceOf(server, player.uid).respects++;
    });
    server.save();
  };

  const ask = (name: RequestName, request: object) => (context: Context) => {
    runBeforeHandlers(name, context, request);
    allOrNothing(() => answerRequest(name, request, context));
    addFollowingChanges(context);
  };
  const requests = {
    'a login': (context: Context) => sendAtLogin(context),
    'a heartbeat': ask('ProtoPlayer_PlayerHeartbeatReq', {}),
    'a chat line': ask('ProtoChat_ChatReq', { channelId: 1, text: 'Hello' }),
  };
  const measure = () =>
    Object.values(requests).map((act) =>
      median(
        Array.from({ length: CALLS }, (_, i) => {
          const start = performance.now();
          act(new Context(server, players[i]));
          server.save();
          return performance.now() - start;
        }),
      ),
    );

  join(FEW);
  measure();
  const few = measure();
  join(MANY);
  const many = measure();
  const lines = Object.keys(requests).map(
    (what, i) =>
      `${what} takes ${(many[i] / few[i]).toFixed(2)} of the time with ${MANY} accounts (${many[i].toFixed(2)} ms)`,
  );
  lines.push(`${everyLegion(server).length} legions`);
  await server.close();
  return lines;
}
