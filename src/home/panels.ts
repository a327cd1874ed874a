export { BuildCreateListWindow } from './BuildCreateListWindow';
export { HomeBuildUpLevelDialog } from './HomeBuildUpLevelDialog';
export { HomeMap } from './HomeMap';
