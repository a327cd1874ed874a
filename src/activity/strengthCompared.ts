import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { TempleArtifactLogic } from '../court/TempleArtifactLogic';
import { TempleData } from '../court/TempleData';
import { Callback } from '../engine/Callback';
import { PictureBookLogic } from '../hero/pictures/PictureBookLogic';
import { CharData } from '../player/CharData';
import { TaskLogic } from '../tasks/TaskLogic';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';

// Compares the player with others of his level: `getContrastInfo` returns the areas of his strength, such as the levels
// of his heroes, and `gradeOf` the grade for each. The page `ActivityGettingStronger` shows them.

/** One part of a player's strength, with the player's value and the value expected at this level. */
export interface BStrongerClass {
  name: TextId;
  functionId: F;
  value: number;
  Max: number;
  /** Opens the window where the player can improve this value. When it closes, the comparison `page` opens again. */
  go(page: ComponentBasis): void;
}

/** Compares the player's strength with the usual values of his level, area by area. The weakest areas come first. */
export function getContrastInfo(): BStrongerClass[] {
  const { classes, PanelManage } = ManageBasis;
  const expectedStrength = TemplateReader.getTemplateById(TemplateReader.CONTRAST, CharData.lv);
  // Levels beyond the end of the table have no usual values.
  if (!expectedStrength) return [];
  const heroes = Object.values(classes.HeroData.getHero());
  const troops = classes.CampData.inst.getActiveArmy(0);
  const scores = TempleData.drumSpectrumDt?.dts ?? [];
  const levels = opener(P.HERO_CAMP_UI, { tab: 1, selectLowlevel: 1 });
  const training = opener(P.HERO_CAMP_UI, { tab: 3, selectLowupgrade: 1 });
  const talents = opener(P.HERO_CAMP_UI, { tab: 6, selectTalent: 1 });
  const troopLevels = opener(P.HERO_CAMP_UI, { type: 1, tab: 1, selectLowlevel: 1 });

  /** Name, game feature, the player's value, the usual value, and what opens the place to improve the value. */
  const areas: [TextId, F, number, number, BStrongerClass['go']][] = [
    [201200, F.HERO_LV, topAverage(heroes.map(({ lv }) => lv)), expectedStrength.lv, levels],
    [201201, F.HERO_TRAINGING, topAverage(heroes.map(({ rank }) => rank)), expectedStrength.rank, training],
    [204019, F.HERO_TALENT, topAverage(heroes.map(({ talentSite }) => talentSite)), expectedStrength.talent, talents],
    [201202, F.HOME_CAMP, topAverage(troops.map(({ lv }) => lv)), expectedStrength.army, troopLevels],
    [
      201203,
      F.TEMPLE_ARTIFACT,
      TempleArtifactLogic.ArtiLv,
      expectedStrength.artifact,
      opener(P.TEMPLE_INFO, { idx: 0 }),
    ],
    [
      201204,
      F.TEMPLE_GODBEAST,
      CharData.mount?.Idx - 1 || 0,
      expectedStrength.animal,
      opener(P.TEMPLE_INFO, { idx: 1 }),
    ],
    [201205, F.TEMPLE_DRUM, CharData.DrumLv, expectedStrength.drum, opener(P.TEMPLE_INFO, { idx: 2 })],
    [
      702223,
      F.HOME_BOOM,
      CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV),
      expectedStrength.bulid,
      (page) => PanelManage.Jump('2:270', 'closeOthers:1,reopen:1', page),
    ],
    [106029, F.ILLUSTRATED, PictureBookLogic.starTotalNum, expectedStrength.books, opener(P.PICTRUEBOOK, {})],
    [
      713038,
      F.TEMPLE_DRUM_MUSIC,
      scores.reduce((sum, { step }) => sum + step, 0),
      expectedStrength.MusicScore,
      improveScores,
    ],
    [108271, F.GETTINGSTRONGER, CharData.lv, levelOfToday(), gainLevels],
  ];

  return areas
    .filter(([, functionId, , max]) => isOpen(functionId) && max > 0)
    .map(([name, functionId, value, Max, go]) => ({ name, functionId, value, Max, go }))
    .sort((a, b) => a.value / a.Max - b.value / b.Max);
}

/** Average of the ten highest values, rounded. */
function topAverage(values: readonly number[]): number {
  const best = [...values].sort((a, b) => b - a).slice(0, COUNTED_VALUES);
  return best.length ? Math.round(best.reduce((sum, value) => sum + value, 0) / best.length) : 0;
}

/** Level that players usually have reached when the server has been open for as many days as this one. */
function levelOfToday(): number {
  const day = TimeUtil.getTimeDiffDay(TimeUtil.curStimeStamp, CharData.OpenSeverTimeStamp);
  const rows = TemplateReader.getTemplateArray(TemplateReader.CONTRAST);
  return rows.find(({ OpenDay }) => OpenDay === day)?.playerlv ?? numberSetting(Setting.SUPPOSED_LEVEL);
}

/** Returns a function that opens a panel. When the panel closes, the page with the comparison opens again. */
function opener<I extends P>(panel: I, fields: Parameters<typeof openPanel<I>>[1]): () => void {
  const comeBack = (opened: ComponentBasis | null) => {
    if (opened) opened.hideHandlerId = P.WELFARE;
  };
  return () => void openPanel(panel, fields, Callback.of(null, comeBack));
}

/**
 * Opens the drum's musical score with the fewest completed steps. Without a drum, opens the page of the temple where
 * the player gets one.
 */
function improveScores(): void {
  if (CharData.DrumLv) openPanel(P.TEMPLE_DRUMSPECTRUM, { tab: (TempleData.drumSpectrumDt?.getMinIdx() ?? 0) + 1 });
  else opener(P.TEMPLE_INFO, { idx: 2 })();
}

/** Opens the daily tasks, which bring experience. When they are done, opens the next city of the campaign. */
function gainLevels(): void {
  const { classes, PanelManage } = ManageBasis;
  if (TaskLogic.isDailyComplete() && classes.WorldMapData.getIsCityClearance())
    PanelManage.Jump('3:0', 'closeOthers:1,cityOrMAX:99');
  else openPanel(P.TASK_DLG);
}

const COUNTED_VALUES = 10;
/** The grades, from the best one. `from` is the percentage of the usual value that the player needs. */
const GRADES = [
  { from: 90, text: 108259, color: '#54ffa0' },
  { from: 70, text: 108258, color: '#54ffa0' },
  { from: 50, text: 108257, color: '#FFA946' },
  { from: 0, text: 108256, color: '#FF5C41' },
] as const;

/** Grade for a value, compared with the usual value `max`. */
export const gradeOf = (value: number, max: number) =>
  GRADES.find(({ from }) => (100 * value) / max >= from) ?? GRADES[GRADES.length - 1];
