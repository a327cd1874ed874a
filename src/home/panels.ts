export { BuildCreateListWindow } from './BuildCreateListWindow';
export { BuildQueueLst } from './BuildQueueLst';
export { BuildUpLevelCDWindow } from './BuildUpLevelCDWindow';
export { HomeBoom } from './HomeBoom';
export { HomeBuildUpLevelDialog } from './HomeBuildUpLevelDialog';
export { HomeMap } from './HomeMap';
export { TerritoryLevelup } from './TerritoryLevelup';
