import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { groupOf, isComplete, type Progress } from './seasonRules';

export type Mission = RowOf<typeof TemplateReader.CROSSS_MISSION>;
export type Achievement = RowOf<typeof TemplateReader.CROSSS_ACHIEVE>;

/** Achievements that must be claimed one after another (a chain), by the number of the sub-tab that shows them. */
type Chains = Map<number, Achievement[]>;

export interface AchievementTab {
  title: string;
  aTabId: number;
  mapBTab?: Chains;
}

/** Tabs of the season window (contest of four servers), from 1. */
export enum SeasonPage {
  MISSIONS = 1,
  ACHIEVEMENTS,
  RANKINGS,
}

/** `type` of rows that only hold the title of a tab. */
const TAB_TITLE = -1;

export const isMission = (row: Mission | Achievement): row is Mission => 'missiontype' in row;

/** How much of a mission or an achievement is done: one entry or, for a list of cities, one for each city. */
export function progressOfRow(row: Mission | Achievement): Progress[] {
  const [type, target] = isMission(row) ? [row.missiontype, row.target] : [row.type, row.param];
  return FourWarWgbyLogic.getProc(type, target, row.scope, row.time, row.reset);
}

/** Whether the player has claimed the reward. The missions of a group are claimed together. */
export const isClaimed = (row: Mission | Achievement): boolean =>
  isMission(row)
    ? FourWarWgbyLogic.checkGotten('mis', groupOf(row.missionid), row.reset)
    : FourWarWgbyLogic.checkGotten('ach', row.id, row.reset);

/** Missions and achievements of a season (contest of four servers), and which of them can be claimed. */
export class FourWarWgbyData {
  private static _inst: FourWarWgbyData | null = null;

  static get inst(): FourWarWgbyData {
    return (FourWarWgbyData._inst ??= new FourWarWgbyData());
  }

  /** Missions of each group, in the order of the groups. The missions of a group are claimed together. */
  readonly aryWGBY: Mission[][];
  readonly mapCrossAch = new Map<number, AchievementTab>();

  /** Groups the missions, and sorts the achievements into tabs and chains. */
  private constructor() {
    const groups = new Map<number, Mission[]>();
    for (const mission of TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION)) {
      const group = groupOf(mission.missionid);
      groups.set(group, [...(groups.get(group) ?? []), mission]);
    }
    this.aryWGBY = [...groups].sort(([a], [b]) => a - b).map(([, missions]) => missions);
    for (const row of TemplateReader.getTemplateArray(TemplateReader.CROSSS_ACHIEVE)) this.addAchievement(row);
  }

  /**
   * Adds an achievement to its tab and its chain. Both are part of its id: 10203 is the third achievement in chain 2 of
   * tab 1. The table also has a row for each tab, with its title.
   */
  private addAchievement(row: Achievement): void {
    const isTabTitle = row.type === TAB_TITLE;
    const tabId = isTabTitle ? row.id : Math.floor(row.id / 10000);
    const tab = this.mapCrossAch.get(tabId) ?? { title: '', aTabId: tabId };
    this.mapCrossAch.set(tabId, tab);
    if (isTabTitle) {
      tab.title = row.name;
      return;
    }
    const chain = Math.floor((row.id % 10000) / 100);
    if (!chain) return;
    tab.mapBTab ??= new Map();
    tab.mapBTab.set(chain, [...(tab.mapBTab.get(chain) ?? []), row]);
  }

  /** Whether the player can claim the reward now. Goals of all four servers (type 0) are paid without a claim. */
  getIsShowRedpSingle(row: Mission | Achievement): boolean {
    const type = isMission(row) ? row.missiontype : row.type;
    return !!type && !isClaimed(row) && isComplete(progressOfRow(row));
  }

  /**
   * Whether a group of missions can be claimed. Missions that all four servers complete together (`missiontype` 0) are
   * paid without a claim.
   */
  isGroupClaimable(group: readonly Mission[]): boolean {
    return group.every((row) => row.missiontype && this.getIsShowRedpSingle(row));
  }

  /** The first achievement of a chain that is not claimed yet; the last one if all are. */
  getcurlineAchieve(chain: readonly Achievement[]): Achievement {
    const isUnlocked = ({ preid: previousId }: Achievement) => {
      const isFirst = previousId === -1;
      if (isFirst) return true;
      const previous = TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, previousId);
      return !!previous && isClaimed(previous);
    };
    const next = chain.find((achievement) => !isClaimed(achievement) && isUnlocked(achievement));
    return next ?? chain[chain.length - 1];
  }

  /** Whether the player can claim something in one of these chains. */
  getIsShowRedpAch(chains: Chains): boolean {
    return [...chains.values()].some((rows) => this.getIsShowRedpSingle(this.getcurlineAchieve(rows)));
  }

  /** Whether something can be claimed on a tab of the season window (contest of four servers); 0 checks all tabs. */
  getIsShowRedP(page: SeasonPage | 0): boolean {
    const areMissionsClaimable = () => this.aryWGBY.some((group) => this.isGroupClaimable(group));
    const areAchievementsClaimable = () =>
      [...this.mapCrossAch.values()].some(({ mapBTab: chains }) => !!chains && this.getIsShowRedpAch(chains));
    switch (page) {
      case SeasonPage.MISSIONS:
        return areMissionsClaimable();
      case SeasonPage.ACHIEVEMENTS:
        return areAchievementsClaimable();
      case SeasonPage.RANKINGS:
        return false;
      default:
        return areMissionsClaimable() || areAchievementsClaimable();
    }
  }
}
