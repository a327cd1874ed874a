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

/** The strip of missions, for those who shall claim one; its id follows. */
const MISSION = `${GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX}:img_bg|gro_mission|`;
/** The first of the day's tasks, for those who shall claim it. */
const DAILY = `${P.TASK_DLG}:com_page:TaskDaily:`;
/** Where the pages of the tavern stand. */
const TAVERN_PAGES: Record<string, 'com_pub' | 'com_army' | undefined> = {
  'PubMain PubPub': 'com_pub',
  'PubMain PubArmy': 'com_army',
};

const panel = <I extends P>(id: I) => ManageBasis.PanelManage.getPanelById(id, false);
const child = (of: UiComponent | null | undefined, name: string) => (of?.findChild(name) as UiObject | null) ?? null;

/** Addresses of one word. */
const WORDS: Record<string, () => UiObject | null | undefined> = {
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

/** Rows of lists by the id of what they show. */
const ROWS: Record<string, (id: number) => number | undefined> = {
  InstListId: (id) => panel(P.INSTANCE_LIST)?.getInstIndById(id),
  MainEventId: (id) => panel(P.AC_EVENT)?.getMainEventIdxById(id),
  HeroSelectTab: (id) => panel(P.HERO_CAMP_UI)?.getHeroTabIdxById(id),
};

const troopsPage = (functionId: number) => panel(P.FORCE_MAIN)?.getComByIdx(functionId)?.m_comBase;

const cityNode = (id: number): UiObject | null => ManageBasis.WorldMap.inst?.CityShowMap.get(id)?.Lcity ?? null;

/** What the tutorial puts up on the field map, and how it is named there. */
const IN_FIELD = ['resource', 'monster'] as const;
export const FIELD = 'field';

function fieldNode(index: number): UiObject | null {
  const found = ManageBasis.classes.ResouMapData.getRmapGuideResObj(IN_FIELD[index]) as UiObject | null;
  if (found) found.name = FIELD;
  return found;
}

/**
 * What a step points at, or nothing while it does not show: a word from above, or parts with a colon between them,
 * as in "ui:Hero", "home:12", "wmap:City:3", "rmap:field:0" or "21504:btn_close" with the id of a panel. A part can give its object a
 * value on the way: "lst_tab:2|selected|true".
 */
export function findTarget(address: string): UiObject | null {
  if (Object.hasOwn(WORDS, address)) return WORDS[address]() ?? null;
  const [first, ...rest] = address.split(':');
  const [name = '', field = '', value = ''] = (rest[0] ?? '').split('|');
  const scene = ManageBasis.SceneManage.CurrSceneID;
  const hud = panel(P.MAIN_INTERFACE);
  switch (first) {
    case '':
      return null;
    case GuideSceneIdx.MAIN_INTERFACE_UI:
      return give(hud?.getBtn(name) ?? null, field, value);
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

/** The mission that a step lets the player claim, or 0. */
export const missionAt = (address: string): number =>
  address.startsWith(MISSION) ? Number(address.slice(MISSION.length)) : 0;

/** A city of the world map. */
export const isCity = (address: string): boolean =>
  address === 'CLICK_MAX_CITY' || address.startsWith(`${GuideSceneIdx.SCENE_WMAP}:`);

/** Missions and tasks with nothing to claim would lead somewhere else. */
export const hasNothingToClaim = (address: string): boolean =>
  address.startsWith(DAILY)
    ? !TaskLogic.isDailyClaimable()
    : missionAt(address) > 0 && !GuideMissionData.isClaimable(missionAt(address));

/** Brings a building, a city or a place of the field map into view, which then can be found. */
export function bringIntoView(address: string): void {
  const [first, name, id] = address.split(':');
  if (first === GuideSceneIdx.SCENE_HOME && name !== 'funWnd')
    GameEventManager.event(GameEventType.BUILD_SEE_BUILD, Number(name.split('|')[0]));
  else if (first === GuideSceneIdx.SCENE_WMAP) ManageBasis.WorldMap.inst?.MoveToCity(Number(id), false);
  else if (first === GuideSceneIdx.SCENE_RMAP) {
    const lesson = ManageBasis.classes.ResouMapData.lessonOf(IN_FIELD[Number(id)]);
    if (lesson) ManageBasis.classes.TiledResouMap.MapJumpToCoordinatePoint(lesson.x, lesson.y);
  } else if (address === 'CLICK_MAX_CITY')
    ManageBasis.WorldMap.inst?.MoveToCity(ManageBasis.classes.WorldMapData.getMaxCityId(), false);
  else if (address === 'FREE_POST_CITY')
    ManageBasis.WorldMap.inst?.MoveToCity(ManageBasis.CityData.getFreeCityId() ?? 1, false);
}

function building(id: number, field: string, value: string): UiObject | null {
  const land = ManageBasis.classes.BuildData.getBuildInfoByBuildID(id);
  const found = (land && panel(P.HOME_MAP)?.m_mapBuildObj.get(land.landID)) ?? null;
  // It answers although the buildings rest while something else is looked at.
  if (found) found.data = { isForce: true };
  give(found, field, value);
  return found?.m_comBase ?? null;
}

function inTavern(holder: 'com_pub' | 'com_army', name: string): UiObject | null {
  const page = panel(P.PUB_DLG)?.view.getChild(holder).getChildAt(0) as { m_comBase?: UiComponent } | null | undefined;
  return child(page?.m_comBase, name);
}

/** Small games close their windows with a button of its own. */
const closesSmall = (name: string) => (name === 'btn_close' && CharData.isSmallGame() ? 'btn_close_2' : name);

function inPanel(first: string, parts: string[]): UiObject | null {
  const [id, itself] = first.split('_');
  const host = ManageBasis.PanelManage.IsPanelShow(id) ? ManageBasis.PanelManage.getPanelById(id, false) : null;
  let at: UiObject | null = (itself === '1' ? host : host?.m_comBase) ?? null;
  for (let i = 0; i < parts.length && at; i++) {
    const [name, field = '', value = ''] = parts[i].split('|');
    if (at instanceof UiList) {
      const list: UiList = at;
      if (Object.hasOwn(ROWS, name)) return list.rowAt(ROWS[name](Number(parts[i + 1])) ?? -1);
      at = /^\d+$/.test(name) ? list.rowAt(Number(name)) : list;
    } else {
      const next = child(at as UiComponent, closesSmall(name)) ?? child(at as UiComponent, name);
      // Pages stand in their panel, and what can be pressed in the page.
      at = (next as { m_comBase?: UiComponent } | null)?.m_comBase ?? next;
    }
    give(at, field, value);
  }
  return at;
}

/** Values on the way are for the feature that owns the object. */
function give(target: UiObject | null, field: string, value: string): UiObject | null {
  if (target && field) Object.assign(target, { [field]: value });
  return target;
}

/** What a step points at, once the player can tap it. */
export function findReachable(address: string): UiObject | null {
  const target = findTarget(address);
  return target && isReachable(target) ? target : null;
}

/** Whether a tap in its middle would meet it: nothing but the tutorial lies over it. */
function isReachable(target: UiObject): boolean {
  // What stands on the field map leaves its taps to the map.
  if (!target.effectivelyVisible || (!target.enabled && target.name !== FIELD)) return false;
  const { x, y } = middleOf(target);
  if (x < 0 || y < 0 || x > stage.width || y > stage.height) return false;
  let own: UiObject = target;
  while (own.parent && !isPlace(own.parent)) own = own.parent;
  GameUI.guideLayer.touchable = false;
  const path = stage.input.hitPath(x, y);
  GameUI.guideLayer.touchable = true;
  return path.includes(own.node);
}

/** Where panels and scenes stand. */
const isPlace = ({ name, parent }: UiObject) => parent?.name === 'GameUI' || name === 'SceneManage';

export function middleOf(target: UiObject): { x: number; y: number } {
  const anchor = target.pivotAsAnchor ? [target.pivotX, target.pivotY] : [0, 0];
  return target.localToStage(target.width * (0.5 - anchor[0]), target.height * (0.5 - anchor[1]));
}
