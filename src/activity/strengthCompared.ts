import { isOpen } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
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

/** Number of heroes or troop types whose average counts. */
const COUNTED_VALUES = 10;
/** The grades, from the best one. `from` is the percentage of the usual value that the player needs. */
const GRADES = [
  { from: 90, text: 108259, color: '#54ffa0' },
  { from: 70, text: 108258, color: '#54ffa0' },
  { from: 50, text: 108257, color: '#FFA946' },
  { from: 0, text: 108256, color: '#FF5C41' },
] as const;

/** Pages of the temple window. */
enum TemplePage {
  ARTIFACT,
  GOD_BEAST,
  WAR_DRUM,
}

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
  const usual = TemplateReader.getTemplateById(TemplateReader.CONTRAST, CharData.lv);
  // Levels beyond the end of the table have no usual values.
  if (!usual) return [];
  return areasOf(usual)
    .filter(({ functionId, Max }) => isOpen(functionId) && Max > 0)
    .sort((a, b) => a.value / a.Max - b.value / b.Max);
}

/** The player's values in most areas. For heroes and troops, those of his best ones count. */
function ownValues() {
  const { HeroData, CampData } = ManageBasis.classes;
  const heroes = Object.values(HeroData.getHero());
  const troops = CampData.inst.getActiveArmy(0);
  const scores = TempleData.drumSpectrumDt?.dts ?? [];
  return {
    heroLevel: topAverage(heroes.map(({ lv }) => lv)),
    heroRank: topAverage(heroes.map(({ rank }) => rank)),
    talents: topAverage(heroes.map(({ talentSite }) => talentSite)),
    troopLevel: topAverage(troops.map(({ lv }) => lv)),
    // Musical scores of the war drum.
    scoreSteps: scores.reduce((sum, { step }) => sum + step, 0),
    // `Idx` is 1 before the first upgrade.
    beastLevel: CharData.mount?.Idx - 1 || 0,
    homeBoom: CharData.getBaseAttr(SysGameConfig.PLAYER_ATTR_HOME_BOOM_LV),
  };
}

/** All areas, with the usual values of the player's level. */
function areasOf(usual: RowOf<typeof TemplateReader.CONTRAST>): BStrongerClass[] {
  const { heroLevel, heroRank, talents, troopLevel, scoreSteps, beastLevel, homeBoom } = ownValues();
  const heroWindow = (fields: Parameters<typeof openPanel<P.HERO_CAMP_UI>>[1]) => opener(P.HERO_CAMP_UI, fields);
  const templePage = (idx: TemplePage) => opener(P.TEMPLE_INFO, { idx });
  // Panel `HOME_BOOM` in scene 2, the home city.
  const goToBuildings = (page: ComponentBasis) => ManageBasis.PanelManage.Jump('2:270', 'closeOthers:1,reopen:1', page);

  return [
    {
      name: 201200,
      functionId: F.HERO_LV,
      value: heroLevel,
      Max: usual.lv,
      go: heroWindow({ tab: 1, selectLowlevel: 1 }),
    },
    {
      name: 201201,
      functionId: F.HERO_TRAINGING,
      value: heroRank,
      Max: usual.rank,
      go: heroWindow({ tab: 3, selectLowupgrade: 1 }),
    },
    {
      name: 204019,
      functionId: F.HERO_TALENT,
      value: talents,
      Max: usual.talent,
      go: heroWindow({ tab: 6, selectTalent: 1 }),
    },
    {
      name: 201202,
      functionId: F.HOME_CAMP,
      value: troopLevel,
      Max: usual.army,
      go: heroWindow({ type: 1, tab: 1, selectLowlevel: 1 }),
    },
    {
      name: 201203,
      functionId: F.TEMPLE_ARTIFACT,
      value: TempleArtifactLogic.ArtiLv,
      Max: usual.artifact,
      go: templePage(TemplePage.ARTIFACT),
    },
    {
      name: 201204,
      functionId: F.TEMPLE_GODBEAST,
      value: beastLevel,
      Max: usual.animal,
      go: templePage(TemplePage.GOD_BEAST),
    },
    {
      name: 201205,
      functionId: F.TEMPLE_DRUM,
      value: CharData.DrumLv,
      Max: usual.drum,
      go: templePage(TemplePage.WAR_DRUM),
    },
    { name: 702223, functionId: F.HOME_BOOM, value: homeBoom, Max: usual.bulid, go: goToBuildings },
    {
      name: 106029,
      functionId: F.ILLUSTRATED,
      value: PictureBookLogic.starTotalNum,
      Max: usual.books,
      go: opener(P.PICTRUEBOOK, {}),
    },
    { name: 713038, functionId: F.TEMPLE_DRUM_MUSIC, value: scoreSteps, Max: usual.MusicScore, go: improveScores },
    { name: 108271, functionId: F.GETTINGSTRONGER, value: CharData.lv, Max: levelOfToday(), go: gainLevels },
  ];
}

/** Grade for a value, compared with the usual value `max`. */
export const gradeOf = (value: number, max: number) =>
  GRADES.find(({ from }) => (100 * value) / max >= from) ?? GRADES[GRADES.length - 1];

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
  else opener(P.TEMPLE_INFO, { idx: TemplePage.WAR_DRUM })();
}

/** Opens the daily tasks, which bring experience. When they are done, opens the next city of the campaign. */
function gainLevels(): void {
  const { classes, PanelManage } = ManageBasis;
  if (TaskLogic.isDailyComplete() && classes.WorldMapData.getIsCityClearance())
    // Scene 3 is the world map. There is no city 99, so the map shows the last city that the player can enter.
    PanelManage.Jump('3:0', 'closeOthers:1,cityOrMAX:99');
  else openPanel(P.TASK_DLG);
}
