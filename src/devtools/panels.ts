export { BattleTestPanel } from './BattleTestPanel';
export { DebugMsg } from './DebugMsg';
