import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import type { PlayerGroupsItemData } from '../../citywar/PlayerGroupsItemData';
import { MOVED_ROW_LOCK_MS } from '../../core/keepRows';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import type { HMapMarchData } from '../kingWar/HMapMarchData';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';

// Which team is in which row of the list beside a field map. On the treasure map the player's teams are troop groups, in
// the king war they are teams for this war only.
//
// Orders on the map go to the team in the selected row. So each team keeps its row, and taps are ignored for a moment after
// a row has got another team.

/** A troop group, or a team of the king war. */
export type Team = PlayerGroupsItemData | HMapMarchData;

/** Whether a team is a troop group, not a team of the king war. */
export const isTroopGroup = (team: Team): team is PlayerGroupsItemData => 'autoInfo' in team;

/** The team's march on this map; null while the team is at home or in a city war. */
export const marchOf = (team: Team): MarchingClass | null =>
  isTroopGroup(team) ? ResouMapData.getMarchingDataByGroupUid(team.nUID) : team.gettMarchingData();

const NO_TEAM = 0;

/**
 * Additional row of the list. The first row can add a team; the last row can explain how the player gets more teams.
 */
export enum AddRow {
  NONE,
  FIRST_ADDS_TEAM,
  LAST_EXPLAINS_LIMIT,
}

/** The player's teams on a field map, in the order of their rows. */
export class ListedTeams {
  AddType = AddRow.NONE;
  /** The troop groups on the treasure map; null in the king war. */
  private GroupsArray: PlayerGroupsItemData[] | null = null;
  /** The teams of the king war; null on the treasure map. */
  private GroupsArray2: HMapMarchData[] | null = null;
  /** Uid of the team in each row; `NO_TEAM` in the additional row. */
  private rowUids: Team['nUID'][] = [];
  /** Time at which a row has last got another team. */
  private rowsMovedAt = -Infinity;

  get gGroupsArray(): readonly Team[] {
    return this.GroupsArray ?? this.GroupsArray2 ?? [];
  }

  get rowCount(): number {
    return this.rowUids.length;
  }

  /** The team in a row; null for the additional row. */
  teamIn(row: number): Team | null {
    return this.gGroupsArray[row - this.rowsBeforeTeams] ?? null;
  }

  /** The row of a team; -1 if the team is not listed. */
  rowOf(uid: Team['nUID']): number {
    return this.rowUids.indexOf(uid);
  }

  private get rowsBeforeTeams(): number {
    return this.AddType === AddRow.FIRST_ADDS_TEAM ? 1 : 0;
  }

  /**
   * Whether rows have moved a moment ago, for example because a team above them has returned home. Presses are then
   * ignored, because the player may have meant another team.
   */
  get haveRowsJustMoved(): boolean {
    return timer.now - this.rowsMovedAt < MOVED_ROW_LOCK_MS;
  }

  /** Finds the player's teams. `maxTeams`: how many he may have on the treasure map. */
  update(isKingWar: boolean, maxTeams: number): void {
    // The tutorial replaces the player's troop groups by its own.
    const isLesson = SysGameConfig.GUIDE_ONGOING && SysGameConfig.GUIDE_GROUP_FAKE_DATA > 0;
    if (isLesson) this.listGroups(PlayerGroupsData.inst.getGroupsArray(), AddRow.FIRST_ADDS_TEAM);
    else if (isKingWar) {
      this.AddType = AddRow.NONE;
      this.GroupsArray = null;
      // The newest team comes first.
      this.GroupsArray2 = ResouMapData.HMapMarchInfo.sort((a, b) => b.createTime - a.createTime);
    } else {
      const groups = PlayerGroupsData.inst.getRMapGroupsArray();
      this.listGroups(groups, this.IsCreateMarching(groups.length, maxTeams));
    }

    // Remembers which team is in which row, and when a row has got another team.
    const rowUids = this.gGroupsArray.map(({ nUID }): Team['nUID'] => nUID);
    if (this.AddType === AddRow.FIRST_ADDS_TEAM) rowUids.unshift(NO_TEAM);
    if (this.AddType === AddRow.LAST_EXPLAINS_LIMIT) rowUids.push(NO_TEAM);
    const hasMoved = this.rowUids.some((uid, row) => row < rowUids.length && uid !== rowUids[row]);
    if (hasMoved) this.rowsMovedAt = timer.now;
    this.rowUids = rowUids;
  }

  /** The row with which the player can add a team or, at his present limit, learn how to raise it. */
  private IsCreateMarching(teams: number, maxTeams: number): AddRow {
    if (teams < maxTeams) return AddRow.FIRST_ADDS_TEAM;
    return teams < ResouMapData.MAX_TEAM_NUM ? AddRow.LAST_EXPLAINS_LIMIT : AddRow.NONE;
  }

  /**
   * Lists troop groups. Known groups keep their rows; new ones are sorted by their last change. If there is no row any more
   * that adds a team, new groups take its place.
   */
  private listGroups(groups: PlayerGroupsItemData[], additionalRow: AddRow): void {
    const { rowUids } = this;
    groups.sort((a, b) => b.changeTime - a.changeTime);
    const newGroups = groups.filter(({ nUID }) => !rowUids.includes(nUID));
    const knownGroups = rowUids.flatMap((uid) => groups.find(({ nUID }) => nUID === uid) ?? []);
    const replacesFirstRow = rowUids[0] === NO_TEAM && additionalRow !== AddRow.FIRST_ADDS_TEAM;
    this.AddType = additionalRow;
    this.GroupsArray2 = null;
    this.GroupsArray = replacesFirstRow ? [...newGroups, ...knownGroups] : [...knownGroups, ...newGroups];
  }
}
