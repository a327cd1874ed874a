import { FunctionManageIdx as F } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { stage } from '../../engine/Stage';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { GameUI } from '../../ui/framework/GameUI';
import { GuideMissionData } from '../GuideMissionData';
import { TaskLogic } from '../TaskLogic';
import { GuideSceneIdx } from './GuideSceneIdx';

/** Address of a mission in the mission bar, without its id. Steps use it to let the player claim the mission. */
const MISSION_ADDRESS = `${GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX}:img_bg|gro_mission|`;
const FIRST_CITY = 1;
/** Address of the first daily task. Steps use it to let the player claim the task. */
const FIRST_DAILY_TASK = `${P.TASK_DLG}:com_page:TaskDaily:`;
/** Child of the tavern panel that contains a page, by the name of the page. */
const TAVERN_PAGES: Record<string, 'com_pub' | 'com_army' | undefined> = {
  'PubMain PubPub': 'com_pub',
  'PubMain PubArmy': 'com_army',
};

/** The panel with this id if it has been opened before, otherwise null. */
const panel = <I extends P>(id: I) => ManageBasis.PanelManage.getPanelById(id, false);
const child = (of: UiComponent | null | undefined, name: string) => (of?.findChild(name) as UiObject | null) ?? null;

/** Targets whose address is a single word. */
const SINGLE_WORDS: Record<string, () => UiObject | null | undefined> = {
  SelectHeroRedP: () => panel(P.HERO_CAMP_UI)?.getHeroComRedp(),
  Tower_getFightButton: () => panel(P.TOWER_MAIN)?.getBattleBtn_guide(),
  PictrueBookbtn_jh: () => child(panel(P.PICTRUEBOOK)?.getGuideGetActItem(), 'btn_jh'),
  CLICK_MAX_CITY: () => cityNode(ManageBasis.classes.WorldMapData.getMaxCityId()),
  FREE_POST_CITY: () => cityNode(ManageBasis.CityData.getFreeCityId() ?? 0),
  FREE_POST: () => panel(P.MAP_CITY_OFFICER)?.getComcityofficer(ManageBasis.CityData.GUIDE_freeIdx ?? -1),
  SELECT_CITY_LEVEL: () => panel(P.MAP_CITYHEROUI)?.getCurHeroListItem(),
  FIELD_SEND: () => panel(P.RMAP_FIELD_INFO)?.getSendButton(),
  SELECT_GOD_STONE: () => panel(P.TEMPLE_ARTIFACT_DETAIL)?.selectGodStone(),
  'AuToForce CW Start': () => child(troopsPage(F.TROOPS_AUTO_CW), 'btn_start'),
  'AuToForce QH Start': () => child(troopsPage(F.TROOPS_AUTO_QH), 'btn_start'),
  'AuToForce Add Group': () => (child(troopsPage(F.TROOPS_GROUPS), 'lst_team') as UiList | null)?.getChildAt(0),
};

/** Functions that return the index of a list row by the id of its entry. The keys are words that addresses contain. */
const ROW_INDEX: Record<string, (id: number) => number | undefined> = {
  InstListId: (id) => panel(P.INSTANCE_LIST)?.getInstIndById(id),
  MainEventId: (id) => panel(P.AC_EVENT)?.getMainEventIdxById(id),
  HeroSelectTab: (id) => panel(P.HERO_CAMP_UI)?.getHeroTabIdxById(id),
};

const troopsPage = (functionId: number) => panel(P.FORCE_MAIN)?.getComByIdx(functionId)?.m_comBase;

const cityNode = (id: number): UiObject | null => ManageBasis.WorldMap.inst?.CityShowMap.get(id)?.Lcity ?? null;

/** Kinds of objects that the tutorial places on the field map. The address "rmap:field:0" means the first kind. */
const FIELD_OBJECTS = ['resource', 'monster'] as const;
export const FIELD = 'field';

/** An object on the field map. Its name tells the mask that the map handles the tap. */
function fieldNode(index: number): UiObject | null {
  const object = ManageBasis.classes.ResouMapData.getRmapGuideResObj(FIELD_OBJECTS[index]) as UiObject | null;
  if (object) object.name = FIELD;
  return object;
}

/**
 * Finds the target of a step by its address; null while the target is not shown. An address is a key of `SINGLE_WORDS`,
 * or parts separated by colons: "ui:Hero", "home:12", "wmap:City:3", "rmap:field:0", or "21504:btn_close" with the id
 * of a panel. A part may also set a property of its object: "lst_tab:2|selected|true".
 */
export function findTarget(address: string): UiObject | null {
  if (Object.hasOwn(SINGLE_WORDS, address)) return SINGLE_WORDS[address]() ?? null;
  const [place, ...path] = address.split(':');
  const [nameOrId = '', field = '', value = ''] = (path[0] ?? '').split('|');
  const scene = ManageBasis.SceneManage.CurrSceneID;
  const mainInterface = panel(P.MAIN_INTERFACE);
  switch (place) {
    case '':
      return null;
    case GuideSceneIdx.MAIN_INTERFACE_UI:
      return setProperty(mainInterface?.getBtn(nameOrId) ?? null, field, value);
    case GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX:
      // "uig:button|group". Several groups of the main interface have buttons with the same name.
      return mainInterface?.getBtn(nameOrId, field) ?? null;
    case GuideSceneIdx.SCENE_HOME:
      if (scene !== SceneType.HOME) return null;
      // "home:funWnd:button" is a button in the ring around a building.
      if (nameOrId === 'funWnd') return child(panel(P.HOME_MAP)?.getBuildFunWindow()?.m_comLayer, path[1]);
      return building(Number(nameOrId), field, value);
    case GuideSceneIdx.SCENE_WMAP:
      return cityNode(Number(path[1]));
    case GuideSceneIdx.SCENE_RMAP:
      return scene === SceneType.RMAP ? fieldNode(Number(path[1])) : null;
    case 'SelectArmyById':
      return panel(P.HERO_GET_ARMY)?.getComByArmyId(Number(nameOrId)) ?? null;
    default:
      return TAVERN_PAGES[place] ? inTavern(TAVERN_PAGES[place], nameOrId) : inPanel(place, path);
  }
}

/** Id of the mission that the address lets the player claim, or 0. */
export const missionAt = (address: string): number =>
  address.startsWith(MISSION_ADDRESS) ? Number(address.slice(MISSION_ADDRESS.length)) : 0;

/** Whether the address is that of a city on the world map. */
export const isCity = (address: string): boolean =>
  address === 'CLICK_MAX_CITY' || address.startsWith(`${GuideSceneIdx.SCENE_WMAP}:`);

/** Whether the address is a mission or daily task that can't be claimed. A tap on it would open another panel. */
export const hasNothingToClaim = (address: string): boolean =>
  address.startsWith(FIRST_DAILY_TASK)
    ? !TaskLogic.isDailyClaimable()
    : missionAt(address) > 0 && !GuideMissionData.isClaimable(missionAt(address));

/** Scrolls a building, a city or an object of the field map into view, so that `findTarget` finds it. */
export function bringIntoView(address: string): void {
  const [place, name, id] = address.split(':');
  switch (place) {
    case GuideSceneIdx.SCENE_HOME:
      if (name !== 'funWnd') GameEventManager.event(GameEventType.BUILD_SEE_BUILD, Number(name.split('|')[0]));
      break;
    case GuideSceneIdx.SCENE_WMAP:
      moveMapTo(Number(id));
      break;
    case GuideSceneIdx.SCENE_RMAP: {
      const object = ManageBasis.classes.ResouMapData.lessonOf(FIELD_OBJECTS[Number(id)]);
      if (object) ManageBasis.classes.TiledResouMap.MapJumpToCoordinatePoint(object.x, object.y);
      break;
    }
    case 'CLICK_MAX_CITY':
      moveMapTo(ManageBasis.classes.WorldMapData.getMaxCityId());
      break;
    case 'FREE_POST_CITY':
      moveMapTo(ManageBasis.CityData.getFreeCityId() ?? FIRST_CITY);
  }
}

/** Moves the world map to a city at once, without an animation. */
function moveMapTo(city: number): void {
  const isAnimated = false;
  ManageBasis.WorldMap.inst?.MoveToCity(city, isAnimated);
}

/** A building in the player's city. */
function building(id: number, field: string, value: string): UiObject | null {
  const plot = ManageBasis.classes.BuildData.getBuildInfoByBuildID(id);
  const found = (plot && panel(P.HOME_MAP)?.m_mapBuildObj.get(plot.landID)) ?? null;
  // With `isForce`, the building reacts even while taps on buildings are disabled.
  if (found) found.data = { isForce: true };
  setProperty(found, field, value);
  return found?.m_comBase ?? null;
}

/** A child of a page in the tavern panel. */
function inTavern(holder: 'com_pub' | 'com_army', name: string): UiObject | null {
  const page = panel(P.PUB_DLG)?.view.getChild(holder).getChildAt(0) as { m_comBase?: UiComponent } | null | undefined;
  return child(page?.m_comBase, name);
}

/** In the edition for which `isSmallGame` is true, the close button of a window is `btn_close_2`. */
const closeButtonName = (name: string) => (name === 'btn_close' && CharData.isSmallGame() ? 'btn_close_2' : name);

/**
 * Follows a path of child names and row numbers in an open panel, such as "lst_content:0:btn_ok". `panelPart` is the id
 * of the panel. With "_1" behind the id, the path begins at the panel itself, not at its UI component.
 */
function inPanel(panelPart: string, path: string[]): UiObject | null {
  const [id, startsAtPanel] = panelPart.split('_');
  const host = ManageBasis.PanelManage.IsPanelShow(id) ? ManageBasis.PanelManage.getPanelById(id, false) : null;
  let found: UiObject | null = (startsAtPanel === '1' ? host : host?.m_comBase) ?? null;
  for (let i = 0; i < path.length && found; i++) {
    const [name, field = '', value = ''] = path[i].split('|');
    if (found instanceof UiList) {
      const list: UiList = found;
      // Such an address ends with the id of the entry: "lst_uptabHero:HeroSelectTab:20300".
      const isRowOfId = Object.hasOwn(ROW_INDEX, name);
      if (isRowOfId) return list.rowAt(ROW_INDEX[name](Number(path[i + 1])) ?? -1);
      const isRowNumber = /^\d+$/.test(name);
      found = isRowNumber ? list.rowAt(Number(name)) : list;
    } else found = childOrPage(found as UiComponent, name);
    setProperty(found, field, value);
  }
  return found;
}

/** The child with this name. For a page, the component that contains its children. */
function childOrPage(parent: UiComponent, name: string): UiObject | null {
  const found = child(parent, closeButtonName(name)) ?? child(parent, name);
  return (found as { m_comBase?: UiComponent } | null)?.m_comBase ?? found;
}

/** Sets a property that the address contains. The feature that owns the object reads it. */
function setProperty(target: UiObject | null, field: string, value: string): UiObject | null {
  if (target && field) Object.assign(target, { [field]: value });
  return target;
}

/** The target of a step, or null while the player can't tap it. */
export function findReachable(address: string): UiObject | null {
  const target = findTarget(address);
  return target && isReachable(target) ? target : null;
}

/** Whether a tap on the centre of the target reaches it. The tutorial's own layer is ignored. */
function isReachable(target: UiObject): boolean {
  // Objects on the field map are not enabled themselves: the map handles their taps.
  if (!target.effectivelyVisible || (!target.enabled && target.name !== FIELD)) return false;
  const { x, y } = middleOf(target);
  const isOnScreen = x >= 0 && y >= 0 && x <= stage.width && y <= stage.height;
  if (!isOnScreen) return false;
  GameUI.guideLayer.touchable = false;
  const touchedObjects = stage.input.hitPath(x, y);
  GameUI.guideLayer.touchable = true;
  // Something in the same panel or scene may cover the target. Only what lies above the whole panel counts.
  return touchedObjects.includes(panelOrSceneOf(target).node);
}

/** The panel or scene to which an object belongs. */
function panelOrSceneOf(target: UiObject): UiObject {
  let panelOrScene = target;
  while (panelOrScene.parent && !isLayer(panelOrScene.parent)) panelOrScene = panelOrScene.parent;
  return panelOrScene;
}

/** Whether the object is a layer that contains panels or scenes. */
const isLayer = ({ name, parent }: UiObject) => parent?.name === 'GameUI' || name === 'SceneManage';

/** The centre of the target on the stage. */
export function middleOf(target: UiObject): { x: number; y: number } {
  const [anchorX, anchorY] = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
  return target.localToStage(target.width * (0.5 - anchorX), target.height * (0.5 - anchorY));
}
