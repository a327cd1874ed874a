import { readFileSync } from 'node:fs';
import { type Request, Session } from '../sessions';

// This script simulates players who send their teams over the field map. The measurement starts it in a separate
// process: node --import tsx tests/bench/clients/marchers.ts PORT FILE

export interface Marcher {
  name: string;
  group: number;
  targets: { X: number; Y: number }[];
}

const REQUEST_MS = 5000;
const LOGINS_AT_ONCE = 20;

/** The requests of one player: looks at the field map, and sends the team to each target in turn. */
const requestsOf = ({ group, targets }: Marcher): Request[] => [
  ['ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq'],
  ...targets.map((target): Request => [
    'ProtoQinHuangTreasure_TreasureCollectOrHuntReq',
    () => ({ groupUid: group, destinationCoordinateInfo: target }),
  ]),
];

const [port, file] = process.argv.slice(2);
const marchers = JSON.parse(readFileSync(file, 'utf8')) as Marcher[];
const sessions: Session[] = [];
while (sessions.length < marchers.length)
  sessions.push(
    ...(await Promise.all(
      marchers
        .slice(sessions.length, sessions.length + LOGINS_AT_ONCE)
        .map((marcher) => Session.start(Number(port), marcher.name, requestsOf(marcher), REQUEST_MS)),
    )),
  );
console.log('all are there');

const nextCommand = () => new Promise((resolve) => process.stdin.once('data', resolve));
await nextCommand();
for (const { delays } of sessions) delays.length = 0;
console.log('begun');
await nextCommand();
const delays = sessions.flatMap((session) => session.delays).sort((a, b) => a - b);
console.log(JSON.stringify([0.5, 0.99, 1].map((share) => delays[Math.floor((delays.length - 1) * share)])));
