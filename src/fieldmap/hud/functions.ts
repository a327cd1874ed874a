import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { guideDone } from '../../core/guide';
import { numberSetting } from '../../core/numberSetting';
import { Setting } from '../../core/settings';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { AutoState } from '../../citywar/AutoState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { TroopsTab } from '../../core/panelTabs';
import { Callback } from '../../engine/Callback';
import { WorldBossData, BossState } from '../../events/WorldBossData';
import { CharData } from '../../player/CharData';
import { MailLogic } from '../../social/MailLogic';
import { ResouMapData } from '../ResouMapData';
import { plotRanking } from './plotRanking';
import { GodHeroRankings } from '../../events/GodHeroRankings';

/**
 * Additional entries in the list of map features. Only the treasure map has them, most of them only at certain times.
 */
export enum FunctionAdditionalID {
  Occupied,
  OccupiedManage,
  RMapActivity,
  RMapPlayHelp,
}

export interface FunctionRow {
  title: TextId;
  icon: string;
  isRed?: () => boolean;
  /** Returns the remaining seconds for the countdown that the entry shows. */
  left?: (now: number) => number;
  click(): void;
}

const SUNDAY = 7;
const TIP_BELOW_LEVEL_SETTING = 1007013;
const DAMAGE_TAB = 1;
const HELP_TAB = 1;
const RANKING = { kind: 8, titles: [105113, 110264, 110263, 105637], help: 9900244 } as const;

const isBossFighting = (): boolean => {
  const { worldBossOpenId, worldBossStatuInfo } = WorldBossData.inst;
  return worldBossOpenId === WorldBossData.RMAPBoss && worldBossStatuInfo?.state === BossState.FIGHTS;
};

/** Entries in the list of map features that every player has on the treasure map. */
export const FIXED_FUNCTIONS: readonly FunctionRow[] = [
  { title: 106087, icon: '100101', isRed: () => MailLogic.isShowRedDot(), click: () => openPanel(P.MAIL_WND) },
  {
    title: 105298,
    icon: 'icon_hl_search',
    click: () =>
      openPanel(
        P.RMAP_SHOW_EXPLORE,
        {
          IsContinued: true,
          IsSeleteMon: CharData.QHPhysicalStrength >= SysGameConfig.RESOU_MAP_ATK_MOSTER_CONSUMPTION,
        },
        Callback.of(null, guideDone),
      ),
  },
  { title: 802110, icon: 'icon_hl_world', click: () => openPanel(P.RMAP_SHOW_SMALLMAP) },
  { title: 109049, icon: 'img_aotuSet', click: () => openPanel(P.FORCE_MAIN, { tab: TroopsTab.AUTOMATIC_FIELD_MAP }) },
];

export const ADDITIONAL_FUNCTIONS: Record<FunctionAdditionalID, FunctionRow> = {
  [FunctionAdditionalID.Occupied]: {
    title: 105192,
    icon: 'trophy',
    left: (now) => TimeUtil.getFixedUnixTime2(SUNDAY, numberSetting(Setting.PLOT_RANKING_HOUR), now) - now,
    click: () =>
      openPanel(P.COMMON_RANKING, {
        nHelpId: RANKING.help,
        nType: RANKING.kind,
        aryTitle: RANKING.titles.map((id) => TemplateReader.getLanguageById(id)),
        ...plotRanking(),
      }),
  },
  // Empty, because `FeatureList` handles taps on this entry.
  [FunctionAdditionalID.OccupiedManage]: { title: 802111, icon: 'flag-objective', click: () => {} },
  [FunctionAdditionalID.RMapActivity]: {
    title: 802112,
    icon: '100803',
    click: () => {
      const godHero = ResouMapData.isGodHeroOpen();
      if (!isBossFighting()) GodHeroRankings.sendGodHeroRankReq(godHero);
      else if (godHero) openPanel(P.RMAP_RANKING);
      else openPanel(P.WORLD_BOSS_RANK, { tab: DAMAGE_TAB });
    },
  },
  [FunctionAdditionalID.RMapPlayHelp]: {
    title: 802142,
    icon: 'icons_answer',
    click: () => openPanel(P.RMAP_PLAY_TIPS, { tab: HELP_TAB }),
  },
};

/** The additional entries that the player has now: ranking and giving up of plots, fights against bosses, and help. */
export function additionalRows(): FunctionAdditionalID[] {
  const { Occupied, OccupiedManage, RMapActivity, RMapPlayHelp } = FunctionAdditionalID;
  const entries: FunctionAdditionalID[] = [];
  if (FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED)) {
    entries.push(Occupied);
    if (ResouMapData.isPermissionAbandonOccupy()) entries.push(OccupiedManage);
  }
  if (ResouMapData.isGodHeroOpen() || isBossFighting()) entries.push(RMapActivity);
  return [...entries, RMapPlayHelp];
}

/**
 * Whether to show the hint about automatic gathering. Players below a certain level see it once a day, until they use
 * automatic gathering.
 */
export function wantsAutoTip(): boolean {
  const seenAt = Math.max(0, Number(GameLocalStorage.getItem(GameDataConfig.GAME_STORAGE_QINHUANG_AUTO_TIPS)) || 0);
  const wasSeenToday = !CharData.isDayReset(seenAt);
  const isBeginner = CharData.lv < numberSetting(TIP_BELOW_LEVEL_SETTING);
  if (wasSeenToday || !isBeginner || SysGameConfig.GUIDE_ONGOING) return false;
  const isGathering = PlayerGroupsData.inst.getAutoGroupsArr(AutoState.RMAP).length > 0;
  return PlayerGroupsData.isAutoQHOpen() && !isGathering;
}

export const autoTipSeen = (): void =>
  GameLocalStorage.setItem(GameDataConfig.GAME_STORAGE_QINHUANG_AUTO_TIPS, String(Math.floor(CharData.time)));

/** Remaining time. Shows 0 if the time is over. */
export const timeText = (seconds: number): string => ComFunConfig.frameTime(Math.max(0, seconds));
