export { BattleDataStatsPanel } from './view/BattleDataStatsPanel';
export { BattleHeroShow } from './view/BattleHeroShow';
export { BattleLosePanel } from './view/BattleLosePanel';
export { BattleWinPanel } from './view/BattleWinPanel';
