/** How the address of a target begins that lies in no panel. */
export enum GuideSceneIdx {
  MAIN_INTERFACE_UI = 'ui',
  MAIN_INTERFACE_PANEL_IDX = 'uig',
  SCENE_HOME = 'home',
  SCENE_WMAP = 'wmap',
  SCENE_RMAP = 'rmap',
}
