import { readFileSync } from 'node:fs';
import { type Request, Session } from '../sessions';

// A process of its own: node --import tsx tests/bench/clients/marchers.ts PORT FILE

export interface Marcher {
  name: string;
  group: number;
  heroes: string;
  target: { X: number; Y: number };
}

const PAUSE = 5000;

/** Sends his team out, looks at the land, and calls it back. */
const orders = ({ group, heroes, target }: Marcher): Request[] => [
  ['ProtoQinHuangTreasure_TreasureGetAllMarchRouteInfoReq'],
  ['ProtoQinHuangTreasure_TreasureCollectOrHuntReq', () => ({ groupUid: group, destinationCoordinateInfo: target })],
  ['ProtoQinHuangTreasure_TreasureRecallMarchReq', () => ({ heroIdsStr: heroes })],
];

const [port, file] = process.argv.slice(2);
for (const marcher of JSON.parse(readFileSync(file, 'utf8')) as Marcher[])
  await Session.start(Number(port), marcher.name, orders(marcher), PAUSE);
console.log('all are there');
