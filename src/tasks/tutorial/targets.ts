import { FunctionManageIdx as F } from '../../core/FunctionManageIdx';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { UiComponent } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { GuideSceneIdx } from './GuideSceneIdx';

// Finds the objects that the tutorial asks the player to tap. The column `param` of a step has the address of its
// target. The first part is a place, which decides the meaning of the others:
// - "ui:Lord" is the button "Lord" of the main interface. Several groups have buttons with the same name: there the
//   address is "uig:button|group".
// - "home:14" is building 14 in the player's city. "home:funWnd:btn_fun2" is a button in the ring around a building.
// - "wmap:City:3" is city 3 on the world map, "rmap:field:0" the first kind of `FIELD_OBJECTS` on the field map.
// - "SelectArmyById:5" is troop 5 in the window where the player chooses a hero's troop.
// - "PubMain PubPub:btn_one" is a button on a page of the tavern.
// - "21411:lst_equip:0:btn_forge" is a button in panel 21411, in the first row of the list "lst_equip".
// - "CLICK_MAX_CITY" is a word with a function of its own, see `SINGLE_WORDS`.
//
// "|tab|3" behind a name also sets the property `tab` of the found object to 3. The feature reads it when the player taps
// the object.

/** Begins the address of a troop in the window where the player chooses a hero's troop. */
const TROOP_CHOICE = 'SelectArmyById';
/** Child of the tavern panel that contains a page, by the name of the page. */
const TAVERN_PAGES: Record<string, 'com_pub' | 'com_army' | undefined> = {
  'PubMain PubPub': 'com_pub',
  'PubMain PubArmy': 'com_army',
};

/** Part of an address that means the ring of buttons around a building. */
export const BUILDING_RING = 'funWnd';

/** Kinds of objects that the tutorial places on the field map. The address "rmap:field:0" means the first kind. */
export const FIELD_OBJECTS = ['resource', 'monster'] as const;
export const FIELD = 'field';

/** Finds the target of a step by its address, and prepares it for the tap. Returns null while it is not shown. */
export function findTarget(address: string): UiObject | null {
  if (Object.hasOwn(SINGLE_WORDS, address)) return SINGLE_WORDS[address]() ?? null;
  const [place, ...path] = address.split(':');
  const [firstPart = ''] = path;
  const scene = ManageBasis.SceneManage.CurrSceneID;
  switch (place) {
    case '':
      return null;
    case GuideSceneIdx.MAIN_INTERFACE_UI: {
      const { name, field, value } = parse(firstPart);
      return setProperty(panel(P.MAIN_INTERFACE)?.getBtn(name) ?? null, field, value);
    }
    case GuideSceneIdx.MAIN_INTERFACE_PANEL_IDX: {
      const [button, group = ''] = firstPart.split('|');
      return panel(P.MAIN_INTERFACE)?.getBtn(button, group) ?? null;
    }
    case GuideSceneIdx.SCENE_HOME: {
      const [, ringButton] = path;
      return scene === SceneType.HOME ? inCity(firstPart, ringButton) : null;
    }
    case GuideSceneIdx.SCENE_WMAP: {
      const [, cityId] = path;
      return cityNode(Number(cityId));
    }
    case GuideSceneIdx.SCENE_RMAP: {
      const [, index] = path;
      return scene === SceneType.RMAP ? fieldNode(Number(index)) : null;
    }
    case TROOP_CHOICE:
      return panel(P.HERO_GET_ARMY)?.getComByArmyId(Number(withoutField(firstPart))) ?? null;
    default: {
      const tavernPage = TAVERN_PAGES[place];
      if (!tavernPage) return findInPanel(place, path);
      const page = panel(P.PUB_DLG)?.view.getChild(tavernPage).getChildAt(0) as { m_comBase?: UiComponent } | null;
      return child(page?.m_comBase, withoutField(firstPart));
    }
  }
}

/** Reads a part of an address: a name or an id, which may be followed by a property to set, as in "Lord|tab|3". */
function parse(part: string): { name: string; field: string; value: string } {
  const [name, field = '', value = ''] = part.split('|');
  return { name, field, value };
}

export const withoutField = (part: string) => parse(part).name;

/** A building in the player's city, or a button in the ring around a building. */
function inCity(part: string, button: string): UiObject | null {
  const { name: building, field, value } = parse(part);
  if (building === BUILDING_RING) return child(panel(P.HOME_MAP)?.getBuildFunWindow()?.m_comLayer, button);

  const plot = ManageBasis.classes.BuildData.getBuildInfoByBuildID(Number(building));
  const found = (plot && panel(P.HOME_MAP)?.m_mapBuildObj.get(plot.landID)) ?? null;
  // With `isForce`, the building reacts even while taps on buildings are disabled.
  if (found) found.data = { isForce: true };
  setProperty(found, field, value);
  return found?.m_comBase ?? null;
}

/**
 * Follows a path in an open panel. Its parts are names of children and numbers of list rows. The last two parts may name
 * a row by the id of its entry, as in "lst_uptabHero:HeroSelectTab:20300" (`ROW_INDEX`).
 */
function findInPanel(panelPart: string, path: string[]): UiObject | null {
  // "id", or "id_1" to begin at the panel itself instead of its UI component.
  const [id, startsAtPanel] = panelPart.split('_');
  const host = ManageBasis.PanelManage.IsPanelShow(id) ? ManageBasis.PanelManage.getPanelById(id, false) : null;
  let found: UiObject | null = (startsAtPanel === '1' ? host : host?.m_comBase) ?? null;

  for (const [i, part] of path.entries()) {
    if (!found) return null;
    const { name, field, value } = parse(part);
    if (found instanceof UiList) {
      const isFollowedByEntryId = Object.hasOwn(ROW_INDEX, name);
      if (isFollowedByEntryId) return found.rowAt(ROW_INDEX[name](Number(path[i + 1])) ?? -1);
      // A part that is no number means the list itself.
      const isRowNumber = /^\d+$/.test(name);
      if (isRowNumber) found = found.rowAt(Number(name));
    } else found = childOrPage(found as UiComponent, name);
    setProperty(found, field, value);
  }
  return found;
}

/** The child with this name. For a page, the component that contains its children. */
function childOrPage(parent: UiComponent, name: string): UiObject | null {
  // In the edition for which `isSmallGame` is true, the close button of a window has another name.
  const isOtherCloseButton = name === 'btn_close' && CharData.isSmallGame();
  const found = child(parent, isOtherCloseButton ? 'btn_close_2' : name) ?? child(parent, name);
  return (found as { m_comBase?: UiComponent } | null)?.m_comBase ?? found;
}

/**
 * Sets a property that the address contains, for example the tab that the window opens with after a tap on a button.
 */
function setProperty(target: UiObject | null, field: string, value: string): UiObject | null {
  if (target && field) Object.assign(target, { [field]: value });
  return target;
}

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

/** An object on the field map. Gets a name by which the mask of the tutorial knows that the map handles the tap. */
function fieldNode(index: number): UiObject | null {
  const object = ManageBasis.classes.ResouMapData.getRmapGuideResObj(FIELD_OBJECTS[index]) as UiObject | null;
  if (object) object.name = FIELD;
  return object;
}
