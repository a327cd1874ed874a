import { allOrNothing } from '../../server/core/atOnce';
import { Context } from '../../server/core/Context';
import { answerRequest, runBeforeHandlers, sendAfterAnswer, sendAtLogin } from '../../server/core/handlers';
import { hashPassword } from '../../server/core/passwords';
import type { Player } from '../../server/core/Player';
import { graceOf } from '../../server/court/court';
import { addMember, everyLegion, foundLegion, isLegionFull, type Legion } from '../../server/legion/legions';
import { startServer } from '../../server/main';
import { attributesOf, GOLD, LEVEL } from '../../server/player/attributes';
import type { RequestName } from '../../src/proto/Proto';

const FEW = 300;
const MANY = 20_000;
const TIMES = 200;
const STRONG = 60;
const PASSWORD = 'secret';

const middle = (all: number[]) => all.sort((a, b) => a - b)[all.length >> 1];

/** What everybody does all the time, with the news behind the answer: in a young world, and in one where thousands have played. */
export async function run(): Promise<string[]> {
  const server = await startServer();
  const secret = hashPassword(PASSWORD);
  const players: Player[] = [];
  let legion: Legion | undefined;

  const join = (count: number) => {
    const first = players.length;
    for (let i = first; i < count; i++) {
      const request = { passport: `player${i}`, password: PASSWORD } as never;
      players.push(server.login({ address: '' } as never, request, '', secret));
    }
    players.slice(first).forEach((player, i) => {
      Object.assign(attributesOf(player), { [LEVEL]: STRONG, [GOLD]: 1e6 });
      if (legion && !isLegionFull(legion)) addMember(server, legion, player);
      else legion = foundLegion(server, player, { name: `Legion ${first + i}`, tag: 'WLV', flag: '1100:1:#ffffff' });
      if (i % 2) graceOf(server, player.uid).respects++;
    });
    server.save();
  };

  const ask = (name: RequestName, request: object) => (context: Context) => {
    runBeforeHandlers(name, context, request);
    allOrNothing(() => answerRequest(name, request, context));
    sendAfterAnswer(context);
  };
  const deeds = {
    'a login': (context: Context) => sendAtLogin(context),
    'a heartbeat': ask('ProtoPlayer_PlayerHeartbeatReq', {}),
    'a chat line': ask('ProtoChat_ChatReq', { channelId: 1, text: 'Hello' }),
  };
  const measure = () =>
    Object.values(deeds).map((act) =>
      middle(
        Array.from({ length: TIMES }, (_, i) => {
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
  const lines = Object.keys(deeds).map(
    (what, i) =>
      `${what} takes ${(many[i] / few[i]).toFixed(2)} of the time with ${MANY} accounts (${many[i].toFixed(2)} ms)`,
  );
  lines.push(`${everyLegion(server).length} legions`);
  await server.close();
  return lines;
}
