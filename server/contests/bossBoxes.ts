import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { boxRecord } from './bossRecords';
import { changeFight, otherWatchers } from './bossFight';

// Boxes of the world boss: each player who has attacked it opens one after its defeat.

const BOXES = ['3:10001:50', '3:10002:12000', '3:20078:5', '3:20079:1', '3:20121:2', '3:20122:1'];
const WAR_MERIT = '3:10026:20';

/** Random contents of a box. Only members of a legion can use merit, so others never get it. */
export function randomBox(server: GameServer, player: Player): string {
  const boxes = legionOf({ server, player }) ? [...BOXES, WAR_MERIT] : BOXES;
  return boxes[Math.floor(Math.random() * boxes.length)];
}

/** Opens the box of a player who has attacked the boss, and shows its contents to all players who watch. */
export function openBox(server: GameServer, player: Player) {
  const box = { uid: player.uid, time: Math.floor(server.now), reward: randomBox(server, player) };
  changeFight(server).boxes.push(box);
  const record = boxRecord(server, box);
  server.pushTo(otherWatchers(server, player), 'ProtoWorldBoss_WorldBossGetRandomRewardReq', record);
  return record;
}
