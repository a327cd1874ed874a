import { TemplateReader } from '../core/TemplateReader';
import type { RowOf } from '../core/TemplateReader';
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
const HEADER = -1;

const isMission = (row: Mission | Achievement): row is Mission => 'missiontype' in row;

export function progressOfRow(row: Mission | Achievement): Progress[] {
  const [type, target] = isMission(row) ? [row.missiontype, row.target] : [row.type, row.param];
  return FourWarWgbyLogic.getProc(type, target, row.scope, row.time, row.reset);
}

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

  private constructor() {
    const groups = new Map<number, Mission[]>();
    for (const row of TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION)) {
      const group = groupOf(row.missionid);
      groups.set(group, [...(groups.get(group) ?? []), row]);
    }
    this.aryWGBY = [...groups].sort(([a], [b]) => a - b).map(([, rows]) => rows);
    for (const row of TemplateReader.getTemplateArray(TemplateReader.CROSSS_ACHIEVE)) this.addAchievement(row);
  }

  private addAchievement(row: Achievement): void {
    const isHeader = row.type === HEADER;
    const aTabId = isHeader ? row.id : Math.floor(row.id / 10000);
    const tab = this.mapCrossAch.get(aTabId) ?? { title: '', aTabId };
    this.mapCrossAch.set(aTabId, tab);
    if (isHeader) tab.title = row.name;
    const sub = Math.floor((row.id % 10000) / 100);
    if (isHeader || !sub) return;
    tab.mapBTab ??= new Map();
    tab.mapBTab.set(sub, [...(tab.mapBTab.get(sub) ?? []), row]);
  }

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
  getcurlineAchieve(rows: readonly Achievement[]): Achievement {
    const before = (id: number) => TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, id);
    const isNext = (row: Achievement) => {
      const last = row.preid === -1 ? null : before(row.preid);
      return !isClaimed(row) && (row.preid === -1 || (!!last && isClaimed(last)));
    };
    return rows.find(isNext) ?? rows[rows.length - 1];
  }

  getIsShowRedpAch(chains: Chains): boolean {
    return [...chains.values()].some((rows) => this.getIsShowRedpSingle(this.getcurlineAchieve(rows)));
  }

  /** Whether something can be claimed on a tab of the season window (contest of four servers); 0 checks all tabs. */
  getIsShowRedP(page: SeasonPage | 0): boolean {
    if (page === SeasonPage.RANKINGS) return false;
    const missions = page !== SeasonPage.ACHIEVEMENTS && this.aryWGBY.some((group) => this.isGroupClaimable(group));
    return (
      missions ||
      (page !== SeasonPage.MISSIONS &&
        [...this.mapCrossAch.values()].some(({ mapBTab }) => !!mapBTab && this.getIsShowRedpAch(mapBTab)))
    );
  }
}
