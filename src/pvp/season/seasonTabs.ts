import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { type AchievementTab, FourWarWgbyData, type Mission, SeasonPage } from './FourWarWgbyData';

type Ranking = RowOf<typeof TemplateReader.CROSSS_RANK>;

/**
 * A tab in the window of a season, a contest of four servers (`CrossSupremacy`). The tab opens a group of missions,
 * achievements or a ranking.
 */
export interface Tab {
  title: string;
  style: number;
  missions?: readonly Mission[];
  achievements?: AchievementTab;
  ranking?: Ranking;
}

/** The tabs of the missions, the achievements or the rankings. */
export function tabsOf(kind: SeasonPage): Tab[] {
  const { aryWGBY: missionGroups, mapCrossAch: achievementTabs } = FourWarWgbyData.inst;
  if (kind === SeasonPage.MISSIONS)
    return missionGroups.map((missions) => {
      // The first mission of a group describes its tab.
      const [{ tab, name, style }] = missions;
      return { title: tab || name, style, missions };
    });
  if (kind === SeasonPage.ACHIEVEMENTS)
    return [...achievementTabs.values()].map((achievements) => ({ title: achievements.title, style: 0, achievements }));
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_RANK)
    .filter(({ enable }) => enable === 1)
    .map((ranking) => ({ title: ranking.title, style: ranking.style, ranking }));
}

/** Whether the player can claim something in a tab. */
export function isClaimable({ missions, achievements }: Tab): boolean {
  const { inst } = FourWarWgbyData;
  if (missions) return inst.isGroupClaimable(missions);
  return !!achievements?.mapBTab && inst.getIsShowRedpAch(achievements.mapBTab);
}
