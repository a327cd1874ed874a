import { ACTIVITY_TAB } from '../../core/ACTIVITY_TAB';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { BattleBuffConfig } from '../sim/BattleBuffConfig';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleSkillConfig } from '../sim/BattleSkillConfig';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { PlayType } from '../sim/states';
import { battleDataStatisticsSingle } from './battleStatistics';
import { BattleViewConfig } from './BattleViewConfig';
import { isPlayerDefender } from './sides';

type SkillRow = RowOf<typeof TemplateReader.SKILL>;

/** The weak point that the player chose to improve after a defeat. */
export interface FailEntry {
  key: string;
}

interface SkilledHero {
  FSkId: ArrayLike<number | string>;
  FSkLv: ArrayLike<number | string>;
}

/** A skill that gives enemies a buff, and the connect skill of another hero that reacts to it. */
export interface ConnectCombo<Hero = SkilledHero> {
  heroA: Hero;
  heroB: Hero;
  skA: SkillRow;
  skB: SkillRow;
  slvA: number;
  slvB: number;
}

interface LoadEntry {
  url: string;
  type: 'image' | 'atlas';
}

const { UNIT_BEHAVIOR_RUN: RUN, UNIT_BEHAVIOR_STAND: STAND, DIR_UP_RIGHT, DIR_BOTTOM_LEFT } = BattleConfig;
/** After the campaign battle with this id, the offer for the player's first purchase opens. */
const FIRST_RECHARGE_STAGE = 401;
const MAX_CHAIN_LENGTH = 10;
/** Buffs to which connect skills can react. */
const BUFFS_WITH_REACTION = [
  BattleBuffConfig.BUFF_YUN,
  BattleBuffConfig.BUFF_ICE,
  BattleBuffConfig.BUFF_FIRE,
  BattleBuffConfig.BUFF_PREICE,
];
// Pages of the temple window
const WEAPONS_PAGE = 0;
const BEASTS_PAGE = 1;
const MS_UNTIL_GUIDE_CONTINUES = 100;
/** Share by which the middle of the field is shown wider than its edges. */
const MIDDLE_STRETCH = 0.35;

/** For each weak point of heroes and troops: the tab of the heroes' window in which it can be improved. */
const HERO_TABS: Record<string, Record<string, number>> = {
  herolv: { tab: 1, selectLowlevel: 1 },
  heroskill: { tab: 2, selectLowSkLevel: 1 },
  herorank: { tab: 3, selectLowupgrade: 1 },
  herostar: { tab: 4, selectLowstar: 1 },
  herotalent: { tab: 6, selectTalent: 1 },
  armylv: { type: 1, tab: 1, selectLowlevel: 1 },
};

/** Functions that the battle's screens share with other features. */
export class BattleViewLogic {
  static readonly battleDataStatisticsSingle = battleDataStatisticsSingle;

  // Files that a battle needs

  /** Files that are loaded before the battle is shown: its ground, and the units as they stand or run in. */
  static getPreLoadResArr(battle: BattleData): LoadEntry[] {
    const { attArr: attackers, defArr: defenders, addIsAtk: areAttackersRunningIn } = battle;
    const ground = BattleViewLogic.getBgResArr(battle.mapId, battle.mapWidth, battle.mapHeight).flat();
    // The side that runs in needs both animations. Animations that are missing here are loaded during the battle.
    const attackerAnimations = areAttackersRunningIn ? [RUN, STAND] : [RUN];
    const defenderAnimations = areAttackersRunningIn ? [STAND] : [STAND, RUN];
    const areDefendersBlue = isPlayerDefender(battle);
    return [
      ...ground.map((url): LoadEntry => ({ url, type: 'image' })),
      ...attackers.flatMap((unit) => unitFiles(unit, !areDefendersBlue, attackerAnimations, DIR_UP_RIGHT)),
      ...defenders.flatMap((unit) => unitFiles(unit, areDefendersBlue, defenderAnimations, DIR_BOTTOM_LEFT)),
      { url: ResConfig.getEffectUrl('battlestart'), type: 'atlas' },
    ];
  }

  /** Returns the addresses of the background pictures, row by row. */
  static getBgResArr(mapId: number, width: number, height: number): string[][] {
    const columns = Math.ceil(width / BattleConfig.BG_IMG_UNIT_WIDTH);
    const rows = Math.ceil(height / BattleConfig.BG_IMG_UNIT_HEIGHT);
    return Array.from({ length: rows }, (_, r) =>
      Array.from({ length: columns }, (__, c) => `res/bg/BattleMap/${mapId}/${mapId}_${r}x${c}.jpg`),
    );
  }

  /** Returns the kind of a unit's animation. Heroes and soldiers wear the colour of their side: blue (`isBlue`) or red. */
  static getAniType(type: number, isBlue = true): string {
    if (type === BattleConfig.UNIT_TYPE_MOUNT) return ResConfig.ANI_HORSE;
    if (!isBlue) return ResConfig.ANI_ENEMY;
    return type === BattleConfig.UNIT_TYPE_SOLDIER ? ResConfig.ANI_ARMY : ResConfig.ANI_HERO;
  }

  /** Fills in the title of a battle type: for campaign battles the city, for other modes the number of the stage. */
  static getTitleStr(title: string, type: number, instId: number): string {
    const fill = (...values: unknown[]) => TemplateReader.formate2(title, values);
    const map = ManageBasis.classes.WorldMapData;
    switch (type) {
      case BattleType.COMBAT_TYPE_ZX:
      case BattleType.COMBAT_TYPE_YXZ: {
        const city = map?.getCityIdByInstanceID(instId) ?? 0;
        const stageOfCity = instId % 100;
        return fill(cityName(city), stageOfCity, map?.getCityFBTM(city).length ?? 0);
      }
      case BattleType.COMBAT_TYPE_FB_YXSL: {
        // 203 is stage 3 of chapter 2.
        const chapter = Math.floor(instId / 100);
        return fill(chapter, instId % 100);
      }
      // Stages of this mode are counted from 0.
      case BattleType.COMBAT_TYPE_FB_YXYZ:
        return fill(instId + 1);
      case BattleType.COMBAT_TYPE_FB_WJSL:
      case BattleType.COMBAT_TYPE_SJTZ:
        return fill(instId);
      default:
        return title;
    }
  }

  // Leaving a battle

  /**
   * Leaves the battle for the scene from which the player came. After a city war, or if he has chosen a weak point
   * (`fail`) that he improves elsewhere, he gets to that place instead.
   */
  static closeBattle(battle: BattleData, fail: FailEntry | null = null): void {
    const { SceneManage } = ManageBasis;
    const openNextPanel = Callback.of(null, BattleViewLogic.failJump, [battle, fail]);
    const needsExperience = fail?.key === 'lvlimit';
    const needsBuildings = fail?.key === 'buildingboom';
    if (isCityWarOver(battle)) goToCityOfWar(openNextPanel);
    else if (needsExperience) goToCityWithExperience(battle, openNextPanel);
    else if (needsBuildings) SceneManage.changeScene(SceneType.HOME, false, openNextPanel);
    // Battles for a city office are shown in a window, so there is no scene to leave.
    else if (isForCityOffice(battle)) openNextPanel.run();
    else SceneManage.ComeBackScene(openNextPanel);
  }

  /**
   * Called when the player has left the battle. Opens the panel for the weak point that he has chosen after a defeat
   * (`fail`), or the offer for his first purchase after a certain campaign battle.
   */
  static failJump(battle: BattleData, fail: FailEntry | null): void {
    // If a step of the tutorial was to fight this battle, the next one follows.
    timer.once(MS_UNTIL_GUIDE_CONTINUES, BattleViewLogic, BattleViewLogic.continueGuide);
    if (!fail) {
      offerFirstPurchase(battle);
      return;
    }
    GameEventManager.event(GameEventType.BATTLE_LOSE_CHOICE);
    const heroTab = HERO_TABS[fail.key];
    if (!heroTab) {
      BattleViewLogic.openOtherImprovement(fail.key);
      return;
    }
    const heroes = battle.attArr.filter((unit) => unit.type === BattleConfig.UNIT_TYPE_HERO);
    openPanel(PanelManageIdx.HERO_CAMP_UI, { ...heroTab, getHeroArray: heroes.map((unit) => unit.defId) });
  }

  /** Opens the panel for a weak point that does not concern heroes or troops. */
  private static openOtherImprovement(weakPoint: string): void {
    switch (weakPoint) {
      case 'daily':
        openPanel(PanelManageIdx.TASK_DLG);
        break;
      case 'ridelv':
        openPanel(PanelManageIdx.TEMPLE_INFO, { idx: BEASTS_PAGE });
        break;
      case 'godweapen':
        openPanel(PanelManageIdx.TEMPLE_INFO, { idx: WEAPONS_PAGE });
        break;
      case 'buildingboom':
        openPanel(PanelManageIdx.HOME_BOOM);
        break;
      case 'equipment':
        ManageBasis.classes.EquipData.inst.jumpSetEquip();
        break;
      case 'strong': {
        const { ActivityLogic } = ManageBasis;
        const activity = ActivityLogic.getDataByPanelID(ACTIVITY_TAB.ACTIVITY_GETTINGSTRONGER);
        if (activity)
          openPanel(ActivityLogic.getPanelIDByActID(activity.activityId), { defaultActID: activity.activityId });
        break;
      }
    }
  }

  private static continueGuide(): void {
    guideDone();
  }

  // Battle statistics

  static battleDataStatistics(
    left: BattleUnitData[],
    right: BattleUnitData[],
  ): [BattleUnitData[], BattleUnitData[], number, number] {
    return [left, right, battleDataStatisticsSingle(left), battleDataStatisticsSingle(right)];
  }

  // Connect skills (reactions to a buff on an enemy)

  /**
   * Finds all connect combos ("fall buff" in names) of a team: with one skill, a hero gives an enemy a buff (freezes him,
   * for example), and the connect skill of a hero reacts to this buff.
   */
  static getFallBuffList<Hero extends SkilledHero>(slots: ({ heroData?: Hero | null } | null)[]): ConnectCombo<Hero>[] {
    const heroes = slots.flatMap((slot) => slot?.heroData ?? []);
    const combos: ConnectCombo<Hero>[] = [];
    for (const hero of heroes) {
      for (const { id, level } of skillsOf(hero)) {
        const buffSkill = BattleViewLogic.judgeIsFallBuffSkill(id);
        if (!buffSkill) continue;
        const { temp: skill, buff } = buffSkill;
        // Adds the reactions of all heroes to `combos`.
        BattleViewLogic.genFallBuffArr(hero, skill, level, heroes, buff, combos);
      }
    }
    return combos;
  }

  /** Returns the skill's row and the buff that it gives, if connect skills can react to this buff. */
  static judgeIsFallBuffSkill(skillId: number | string): { temp: SkillRow; buff: string } | null {
    const firstRow = TemplateReader.getTemplateById(TemplateReader.SKILL, skillId);
    if (!firstRow) return null;
    // A skill can consist of several rows, each of which names the next one (`nxt`).
    let row: SkillRow | undefined = firstRow;
    for (let i = 0; row && i < MAX_CHAIN_LENGTH; i++) {
      const [buff] = row.actParam.split(',');
      const addsBuff = row.action === BattleSkillConfig.ACTION_ADDBUFF;
      if (addsBuff && BUFFS_WITH_REACTION.includes(buff)) return { temp: firstRow, buff };
      row = row.nxt ? TemplateReader.getTemplateById(TemplateReader.SKILL, row.nxt) : undefined;
    }
    return null;
  }

  /**
   * A combo consists of two skills: with `skill`, `hero` gives an enemy a buff, and with a connect skill, a hero of the
   * team reacts to it. Adds all combos that begin with `skill` to `combos`.
   */
  static genFallBuffArr<Hero extends SkilledHero>(
    hero: Hero,
    skill: SkillRow,
    level: number,
    team: Hero[],
    buff: string,
    combos: ConnectCombo<Hero>[],
  ): void {
    for (const reaction of reactionsTo(buff, team)) combos.push({ heroA: hero, skA: skill, slvA: level, ...reaction });
  }

  // Speed and skipping

  /** The highest play speed that a player may use, as an index of `PLAY_SPEED`. */
  static getBattleSpeed(hasCard: boolean, level: number): number {
    if (hasCard) return 2;
    return level >= BattleConfig.PLAY_SPEED2_LEVEL ? 1 : 0;
  }

  /**
   * Whether everybody can skip the battle now. Watched battles can always be skipped, the tutorial's battle after some
   * seconds. For other battles their type decides: at once (`skipA`, `skipD`), after 30 seconds (`skipB`) or not.
   */
  static jumpJudge(battle: BattleData, _level?: number, _vip?: number): boolean {
    const { playType, skipA, skipB, skipD } = battle;
    const seconds = battle.timePass();
    if (playType === PlayType.SANDBOX || playType === PlayType.WATCH) return true;
    if (Number(skipA) === 1 || Number(skipD) === 1) return true;
    if (playType === PlayType.TUTORIAL && seconds >= BattleConfig.PLAY_GUIDE_JUMP_TIME) return true;
    return Number(skipB) === 1 && seconds >= 30;
  }

  static jumpJudgeVip(battle: BattleData, vip = 0): boolean {
    return vip >= Number(battle.skipF);
  }

  // Positions on the screen. The player's own side is always on the left.

  static getX(x: number): number {
    const { REVERSE, WIDTH, SPREAD_X, CAMERA } = BattleViewConfig;
    return spread(REVERSE ? WIDTH - x : x, WIDTH, SPREAD_X, CAMERA.wide) + CAMERA.x;
  }

  static getY(y: number): number {
    const { REVERSE, HEIGHT, SPREAD_Y, CAMERA } = BattleViewConfig;
    return spread(REVERSE ? HEIGHT - y : y, HEIGHT, SPREAD_Y, CAMERA.high) + CAMERA.y;
  }

  static getDir(dir: number): number {
    return BattleViewConfig.REVERSE ? BattleViewConfig.DIR_RESERVER[dir] : dir;
  }
}

/**
 * Whether this is a fight of the player in the campaign. Watched battles also get the campaign's type when they end, so
 * the type alone does not say it.
 */
export const isCampaignFight = ({ type, playType }: BattleData): boolean =>
  type === BattleType.COMBAT_TYPE_ZX && playType === PlayType.FIGHT;

/** Opens the event for the player's first purchase after a certain stage of the campaign, until he has its rewards. */
function offerFirstPurchase(battle: BattleData): void {
  const stage = battle.instId % 100000;
  const isOfferStage = isCampaignFight(battle) && stage === FIRST_RECHARGE_STAGE;
  const isOfferOpen = () => ManageBasis.classes.ActivityLogic.isPayFirst() === 1;
  if (isOfferStage && isOfferOpen()) openPanel(PanelManageIdx.ACTIVITY_PAY_FIRST);
}

/** Battles for a city office (a player's official post in a city). */
const isForCityOffice = ({ type }: BattleData): boolean => type === BattleType.COMBAT_TYPE_OFFICER;

/** Whether a city war has ended with this battle. */
function isCityWarOver({ type }: BattleData): boolean {
  if (type === BattleType.COMBAT_TYPE_GCZ) return true;
  // The player only watched this battle of a city war, which may continue.
  const isWatched = type === BattleType.COMBAT_TYPE_SCZ;
  return isWatched && !!ManageBasis.classes.CityWarLogic.cityWarData?.end;
}

/** Shows the city of the war on the map and opens its menu. */
function goToCityOfWar(openNextPanel: Callback): void {
  const war = ManageBasis.classes.CityWarLogic.cityWarData;
  ManageBasis.SceneManage.changeScene(SceneType.WMAP, false, openNextPanel);
  const opensMenu = true;
  if (war) ManageBasis.WorldMap.MapMoveToCity(war.cityId, opensMenu);
}

/** Shows the last city that the player has reached in the campaign, because he gets experience there. */
function goToCityWithExperience(battle: BattleData, openNextPanel: Callback): void {
  ManageBasis.SceneManage.changeScene(SceneType.WMAP, false, openNextPanel);
  const city = ManageBasis.classes.WorldMapData.getMaxCityId();
  const [opensMenu, isAnimated] = [false, true];
  // The window with the challenge for a city office is still open and would cover the map.
  const closesWindows = isForCityOffice(battle);
  ManageBasis.WorldMap.MapMoveToCity(city, opensMenu, isAnimated, closesWindows);
}

/** `FSkId` and `FSkLv` hold the ids and the levels of a hero's skills. */
const skillsOf = ({ FSkId: ids, FSkLv: levels }: SkilledHero): { id: number | string; level: number }[] =>
  Array.from(ids, (id, i) => ({ id, level: Number(levels[i]) }));

/** Files of a unit's animations in one direction. */
const unitFiles = ({ defId, type }: BattleUnitData, isBlue: boolean, behaviors: number[], dir: number): LoadEntry[] =>
  behaviors.map((behavior) => ({
    url: ResConfig.getAniUrl(defId, behavior, dir, BattleViewLogic.getAniType(type, isBlue)),
    type: 'atlas',
  }));

/** The connect skills with which the heroes of a team react to a buff on an enemy. */
function reactionsTo<Hero extends SkilledHero>(buff: string, team: Hero[]) {
  return team.flatMap((hero) =>
    skillsOf(hero).flatMap(({ id, level }) => {
      const skill = TemplateReader.getTemplateById(TemplateReader.SKILL, id);
      return skill && reactsTo(skill, buff) ? [{ heroB: hero, skB: skill, slvB: level }] : [];
    }),
  );
}

/** Whether a skill is a connect skill that reacts to a buff. Those that react to ice react to both kinds of freezing. */
function reactsTo({ when, judgeParam: buffsToReactTo }: SkillRow, buff: string): boolean {
  if (when !== BattleSkillConfig.WHEN_FALLBUFF) return false;
  const isFreezing = buff === BattleBuffConfig.BUFF_ICE || buff === BattleBuffConfig.BUFF_PREICE;
  return buffsToReactTo.includes(buff) || (isFreezing && buffsToReactTo.includes('ice'));
}

/** Converts a coordinate on the map to one on the screen, where the units' area is stretched by `stretching`. */
function spread(position: number, mapSize: number, area: typeof BattleViewConfig.SPREAD_X, stretching: number): number {
  // From -1 to 1 within the area in which units move.
  const fromMiddle = (position / mapSize - area.middle) / area.half;
  return mapSize * (area.shownMiddle + area.shownHalf * widenMiddle(fromMiddle) * stretching);
}

/** Units gather in the middle of the map, so the middle is shown wider than the edges (-1 and 1), which stay in place. */
function widenMiddle(fromMiddle: number): number {
  const isOutside = Math.abs(fromMiddle) >= 1;
  return isOutside ? fromMiddle : fromMiddle * (1 + MIDDLE_STRETCH * (1 - fromMiddle * fromMiddle));
}
