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
/** Address of the first daily task. Steps use it to let the player claim the task. */
const FIRST_DAILY_TASK = `${P.TASK_DLG}:com_page:TaskDaily:`;
/** Child of the tavern panel that contains a page, by the name of the page. */
const TAVERN_PAGES: Record<string, 'com_pub' | 'com_army' | undefined> = {
  'PubMain PubPub': 'com_pub',
  'PubMain PubArmy': 'com_army',
};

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
  const [first, ...rest] = address.split(':');
  const [name = '', field = '', value = ''] = (rest[0] ?? '').split('|');
  const scene = ManageBasis.SceneManage.CurrSceneID;
  const hud = panel(P.MAIN_INTERFACE);
  switch (first) {
    case '':
      return null;
    case GuideSceneIdx.MAIN_INTERFACE_UI:
      return setProperty(hud?.getBtn(name) ?? null, field, value);
    case GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX:
      return hud?.getBtn(name, field) ?? null;
    case GuideSceneIdx.SCENE_HOME:
      if (scene !== SceneType.HOME) return null;
      if (name === 'funWnd') return child(panel(P.HOME_MAP)?.getBuildFunWindow()?.m_comLayer, rest[1]);
      return building(Number(name), field, value);
    case GuideSceneIdx.SCENE_WMAP:
      return cityNode(Number(rest[1]));
    case GuideSceneIdx.SCENE_RMAP:
      return scene === SceneType.RMAP ? fieldNode(Number(rest[1])) : null;
    case 'SelectArmyById':
      return panel(P.HERO_GET_ARMY)?.getComByArmyId(Number(name)) ?? null;
    default:
      return TAVERN_PAGES[first] ? inTavern(TAVERN_PAGES[first], name) : inPanel(first, rest);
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
  const [first, name, id] = address.split(':');
  if (first === GuideSceneIdx.SCENE_HOME && name !== 'funWnd')
    GameEventManager.event(GameEventType.BUILD_SEE_BUILD, Number(name.split('|')[0]));
  else if (first === GuideSceneIdx.SCENE_WMAP) ManageBasis.WorldMap.inst?.MoveToCity(Number(id), false);
  else if (first === GuideSceneIdx.SCENE_RMAP) {
    const lesson = ManageBasis.classes.ResouMapData.lessonOf(FIELD_OBJECTS[Number(id)]);
    if (lesson) ManageBasis.classes.TiledResouMap.MapJumpToCoordinatePoint(lesson.x, lesson.y);
  } else if (address === 'CLICK_MAX_CITY')
    ManageBasis.WorldMap.inst?.MoveToCity(ManageBasis.classes.WorldMapData.getMaxCityId(), false);
  else if (address === 'FREE_POST_CITY')
    ManageBasis.WorldMap.inst?.MoveToCity(ManageBasis.CityData.getFreeCityId() ?? 1, false);
}

function building(id: number, field: string, value: string): UiObject | null {
  const land = ManageBasis.classes.BuildData.getBuildInfoByBuildID(id);
  const found = (land && panel(P.HOME_MAP)?.m_mapBuildObj.get(land.landID)) ?? null;
  // With `isForce`, the building reacts even while taps on buildings are disabled.
  if (found) found.data = { isForce: true };
  setProperty(found, field, value);
  return found?.m_comBase ?? null;
}

function inTavern(holder: 'com_pub' | 'com_army', name: string): UiObject | null {
  const page = panel(P.PUB_DLG)?.view.getChild(holder).getChildAt(0) as { m_comBase?: UiComponent } | null | undefined;
  return child(page?.m_comBase, name);
}

/** In the edition for which `isSmallGame` is true, the close button of a window is `btn_close_2`. */
const closeButtonName = (name: string) => (name === 'btn_close' && CharData.isSmallGame() ? 'btn_close_2' : name);

function inPanel(first: string, parts: string[]): UiObject | null {
  const [id, itself] = first.split('_');
  const host = ManageBasis.PanelManage.IsPanelShow(id) ? ManageBasis.PanelManage.getPanelById(id, false) : null;
  let at: UiObject | null = (itself === '1' ? host : host?.m_comBase) ?? null;
  for (let i = 0; i < parts.length && at; i++) {
    const [name, field = '', value = ''] = parts[i].split('|');
    if (at instanceof UiList) {
      const list: UiList = at;
      if (Object.hasOwn(ROW_INDEX, name)) return list.rowAt(ROW_INDEX[name](Number(parts[i + 1])) ?? -1);
      at = /^\d+$/.test(name) ? list.rowAt(Number(name)) : list;
    } else {
      const next = child(at as UiComponent, closeButtonName(name)) ?? child(at as UiComponent, name);
      // The children of a page are in its `m_comBase`.
      at = (next as { m_comBase?: UiComponent } | null)?.m_comBase ?? next;
    }
    setProperty(at, field, value);
  }
  return at;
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
  if (x < 0 || y < 0 || x > stage.width || y > stage.height) return false;
  let topmost: UiObject = target;
  while (topmost.parent && !isLayer(topmost.parent)) topmost = topmost.parent;
  GameUI.guideLayer.touchable = false;
  const path = stage.input.hitPath(x, y);
  GameUI.guideLayer.touchable = true;
  return path.includes(topmost.node);
}

/** Whether the object is a layer that contains panels or scenes. */
const isLayer = ({ name, parent }: UiObject) => parent?.name === 'GameUI' || name === 'SceneManage';

export function middleOf(target: UiObject): { x: number; y: number } {
  const anchor = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
  return target.localToStage(target.width * (0.5 - anchor[0]), target.height * (0.5 - anchor[1]));
}
