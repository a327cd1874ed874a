export { NpcAtkRank } from './NpcAtkRank';
export { NpcCounterattack } from './NpcCounterattack';
