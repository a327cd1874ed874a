import { readFileSync } from 'node:fs';
import { type Request, Session } from '../sessions';

// A process of its own: node --import tsx tests/bench/clients/marchers.ts PORT FILE

export interface Marcher {
  name: string;
  group: number;
  targets: { X: number; Y: number }[];
}

const PAUSE = 5000;
const AT_ONCE = 20;

/** Looks at the land, and sends his team from one place to another. */
const orders = ({ group, targets }: Marcher): Request[] => [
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
        .slice(sessions.length, sessions.length + AT_ONCE)
        .map((marcher) => Session.start(Number(port), marcher.name, orders(marcher), PAUSE)),
    )),
  );
console.log('all are there');

const told = () => new Promise((resolve) => process.stdin.once('data', resolve));
await told();
for (const { delays } of sessions) delays.length = 0;
console.log('begun');
await told();
const delays = sessions.flatMap((session) => session.delays).sort((a, b) => a - b);
console.log(JSON.stringify([0.5, 0.99, 1].map((share) => delays[Math.floor((delays.length - 1) * share)])));
