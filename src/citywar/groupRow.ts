import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { teamSums } from '../hero/teams/teamSums';
import { ComSlot } from '../ui/widgets/ComSlot';
import { showTeamLook } from '../ui/widgets/teamLook';
import { placeOf } from './groupPlaces';
import { exists } from './GroupRows';
import { moreGroups } from './groupTeam';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';

export type GroupRow = UiOf<'Common/group_row'>;

const MORE_POSSIBLE_TEXT = 109010;
const ON_A_MAP: readonly HeroState[] = [HeroState.RMAP, HeroState.DYNASTY];

/** Page of the controller `c_state` in the row that forms a new group. */
const NEW_GROUP_PAGE = 0;
const NEW_GROUP_HEIGHT = 64;
/** Lower, because the player has nothing to tap there. */
const NO_GROUP_HEIGHT = 40;
const ROW_GAP = 8;

/** Scenery behind the groups in each place. */
const SCENES: Record<HeroState, string> = {
  [HeroState.NORMAL]: 'camp',
  [HeroState.CITY_WAR]: 'fortress',
  [HeroState.RMAP]: 'forest',
  [HeroState.CAMP]: 'courtyard',
  [HeroState.DYNASTY]: 'arena',
  [HeroState.CITY_AUTO]: 'fortress',
};
const FALLEN_SCENE = 'ruins';

/** Lists of groups begin with one row that forms a new group; see `drawNewGroup`. */
export const ROWS_BEFORE_GROUPS = 1;

/** Draws the first row of a list, with which the player forms a new group. */
export function drawNewGroup(row: GroupRow): void {
  const possibleGroups = moreGroups();
  row.height = possibleGroups ? NEW_GROUP_HEIGHT : NO_GROUP_HEIGHT;
  row.setPage('c_state', NEW_GROUP_PAGE);
  row.grayed = false;
  row.getChild('text_none').text = possibleGroups
    ? TemplateReader.getLanguageById(MORE_POSSIBLE_TEXT, [possibleGroups])
    : TemplateReader.getLanguageById(Text.TOO_FEW_HEROES);
  row.getChild('btn_new').visible = possibleGroups > 0;
}

/** Whether a group has lost its battle away from home. */
const isFallen = ({ nState, nStateSecond }: PlayerGroupsItemData): boolean =>
  nState !== HeroState.NORMAL && nStateSecond === HeroCityWarState.DEAD;

/**
 * Height of a group's row, with which whole rows fill the list below the row that forms a new group. A list that has
 * become lower because it has few rows counts with its full height.
 */
function groupHeight({ parent: list, initHeight }: GroupRow): number {
  const listHeight = list ? Math.max(list.height, list.initHeight) : 0;
  const room = listHeight - (moreGroups() ? NEW_GROUP_HEIGHT : NO_GROUP_HEIGHT);
  const rowCount = Math.max(1, Math.round(room / (initHeight + ROW_GAP)));
  return Math.floor(room / rowCount) - ROW_GAP;
}

/**
 * Draws the row of a group: pictures of its hero and soldiers, where the group is, and its heroes. The list itself
 * handles the buttons.
 */
export function drawGroup(row: GroupRow, group: PlayerGroupsItemData): void {
  row.height = groupHeight(row);
  row.getChild('lod_bg').url = ResConfig.getDialogBg(isFallen(group) ? FALLEN_SCENE : SCENES[group.nState]);
  // A group that was dismissed keeps its row for now.
  row.grayed = !exists(group);
  updatePhantom(row, group);
  row.getChild('text_team_name').text = group.strName;
  row.getChild('text_power').text = ComFunConfig.frameValue2(group.getGroupPower());
  row.getChild('text_tips').text = placeOf(group);
  row.getChild('text_pl').text = TemplateReader.getLanguageById(Text.TEAM_FATIGUE, [group.autoInfo.autoCityInfo.curPl]);

  const speedsAndLoad = teamSums(group.aryValidHeroID);
  const attributes = row.getChild('lst_message');
  attributes.itemRenderer = (index, attribute) => {
    attribute.setPage('c_icon', index);
    attribute.getChild('txt_collect').text = speedsAndLoad[index];
    attribute.visible = speedsAndLoad[index] !== '0';
  };
  attributes.numItems = speedsAndLoad.length;

  const heroes = row.getChild('list_team');
  heroes.itemRenderer = (index, slot) => drawHero(slot, group, group.aryValidHeroID[index]);
  heroes.numItems = group.aryValidHeroID.length;
}

/** Draws a hero of a group. While the group is on a map, his remaining health is shown instead of his level. */
function drawHero(slot: UiOf<'Common/Com_Slot_Default'>, group: PlayerGroupsItemData, heroId: number): void {
  const hero = HeroData.getHeroById(heroId);
  if (!hero) {
    console.debug(`group ${group.nUID} names hero ${heroId}, whom the player does not have`);
    ComSlot.clear(slot);
    return;
  }
  const isOnMap = ON_A_MAP.includes(group.nState);
  ComSlot.setComSlot(slot, `${ComSlot.HERO}:${hero.id}:${hero.lv}`, true, hero.star, hero.potential)
    .setShowName(true)
    .showDead(isFallen(group))
    .showNum(!isOnMap)
    .showHp(group.getHeroHp(hero.uid), isOnMap)
    .setOnClick(false);
}

/** Shows the hero and soldiers that other players see for this group, and the button that changes them. */
export function updatePhantom(row: GroupRow | null, group: PlayerGroupsItemData | null): void {
  if (!row || !group) return;
  showTeamLook(row, group.aryValidHeroID, group.phantomShowHeroID, group.phantomShowArmyID);
  const button = row.getChild('btn_swap');
  button.offAll(updatePhantom);
  button.onClick(updatePhantom, () => openPanel(PanelManageIdx.PHANTOM_SELECT, { groupUid: group.nUID }));
}
