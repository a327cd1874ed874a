/** First part of the address of a target that is in no panel; see `findTarget`. */
export enum GuideSceneIdx {
  MAIN_INTERFACE_UI = 'ui',
  MAIN_INTERFACE_PANEL_IDX = 'uig',
  SCENE_HOME = 'home',
  SCENE_WMAP = 'wmap',
  SCENE_RMAP = 'rmap',
}
