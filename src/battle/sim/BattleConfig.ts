/**
 * Constants of the battle and its presentation. `BattleTemplate.initConfig` replaces some of them by values of the
 * BaseData table.
 */
export class BattleConfig {
  // Unit types; also the keys of a side's special units in a setup.
  static readonly UNIT_TYPE_HERO = 1;
  static readonly UNIT_TYPE_SOLDIER = 2;
  static readonly UNIT_TYPE_MOUNT = 3;
  static readonly UNIT_TYPE_WEAPON = 4;
  static readonly UNIT_TYPE_ZHANGU = 5;
  static readonly UNIT_TYPE_EQUIP = 6;
  static readonly UNIT_TYPE_KING = 7;

  // Animations of a unit
  static readonly UNIT_BEHAVIOR_STAND = 0;
  static readonly UNIT_BEHAVIOR_RUN = 1;
  static readonly UNIT_BEHAVIOR_ATTACK = 2;
  static readonly UNIT_BEHAVIOR_HIT = 3;
  static readonly UNIT_BEHAVIOR_DEAD = 4;
  static readonly UNIT_BEHAVIOR_WIN = 5;
  static readonly UNIT_BEHAVIOR_WALK = 6;
  static readonly UNIT_BEHAVIOR_STAND_STR = 'stand';
  static readonly UNIT_BEHAVIOR_RUN_STR = 'run';
  static readonly UNIT_BEHAVIOR_ATTACK_STR = 'attack';
  static readonly UNIT_BEHAVIOR_HIT_STR = 'hit';
  static readonly UNIT_BEHAVIOR_DIE_STR = 'die';
  static readonly UNIT_BEHAVIOR_WIN_STR = 'win';
  static readonly UNIT_BEHAVIOR_STR: Record<number, string> = {
    0: 'stand',
    1: 'run',
    2: 'attack',
    3: 'hit',
    4: 'die',
    5: 'win',
  };

  // Directions, clockwise from up.
  static readonly DIR_UP = 0;
  static readonly DIR_UP_RIGHT = 1;
  static readonly DIR_RIGHT = 2;
  static readonly DIR_BOTTOM_RIGHT = 3;
  static readonly DIR_BOTTOM = 4;
  static readonly DIR_BOTTOM_LEFT = 5;
  static readonly DIR_LEFT = 6;
  static readonly DIR_UP_LEFT = 7;
  /**
   * Number in the file names of a unit's pictures, by direction. The pictures show the unit facing right; for
   * directions to the left they are mirrored.
   */
  static readonly ANI_RES_DIR: Record<number, string> = {
    0: '0',
    1: '1',
    2: '2',
    3: '3',
    4: '4',
    5: '3',
    6: '2',
    7: '1',
  };
  static readonly ANI_RES_DIR_SCALEX: Record<number, number> = { 0: 1, 1: 1, 2: 1, 3: 1, 4: 1, 5: -1, 6: -1, 7: -1 };

  // Battle time advances in steps of `BATTLE_LOOP_TIME` ms. `FRAME_REFRESH_HIGH`, `_MID` and `_LOW` are the numbers of
  // steps between two frequent, medium or rare updates.
  static readonly BATTLE_LOOP_TIME = 20;
  static readonly FRAME_REFRESH_HIGH = 1;
  static readonly FRAME_REFRESH_MID = 5;
  static readonly FRAME_REFRESH_LOW = 50;
  static readonly BEGIN_RUSH_TIME = 1500;
  static readonly RUSH_SPD_ADD = 2;

  // Times of skills and revivals in ms
  static readonly SKILL_BEGIN_TIME = 1000;
  static readonly SKILL_BEGIN_TIME_INTERVAL = 600;
  static readonly POWER_SKILL_READY = 600;
  static readonly POWER_SKILL_BEGIN = 200;
  static readonly POWER_SKILL_WAIT_END = 200;
  static readonly POWER_SKILL_END = 200;
  static readonly REVIVE_TIME1 = 3000;
  static readonly REVIVE_TIME2 = 1000;
  static readonly HORSE_HURT_TIME = 500;
  static readonly UNIT_PLAY_FRAME_TIME = 60;

  // Values of the battle rules
  static readonly SKILL_PERCENT_D = 10000;
  static SKILL_MAX_PT = 1000; // default, replaced by the BaseData table
  static SKILL_MAX_PT_HORSE = 1000; // default, replaced by the BaseData table
  static MoralePerAtk = 60; // default, replaced by the BaseData table
  static MoralePerHit = 20; // default, replaced by the BaseData table
  static MoraleKillSummoner = 0; // default, replaced by the BaseData table
  static ARMY_NUM_GROUP = 5;
  static readonly ATK_RANGE_SHORT = 1;
  static BLOCK_DIS_ADD = 40; // default, replaced by the BaseData table
  static readonly PIXEL_PER_DIS = 100;
  static readonly SKILL_TARGET_SIDE_ALL = 0;
  static readonly SKILL_TARGET_SIDE_WE = 1;
  static readonly SKILL_TARGET_SIDE_ENEMY = 2;
  static readonly PRO_BOSS = 9;
  static readonly MountPointArr: readonly [number, number] = [60, 690];
  static CAL_CRIT_EF = 1.5; // default, replaced by the BaseData table
  static CAL_COE_HIT = 0.0001; // default, replaced by the BaseData table
  static CAL_COE_DODGE = 0.0001; // default, replaced by the BaseData table
  static CAL_CORRECT_HIT = 0.95; // default, replaced by the BaseData table
  static CAL_COE_CRIT = 0.0001; // default, replaced by the BaseData table
  static CAL_COE_DECRIT = 0.0001; // default, replaced by the BaseData table
  static CAL_CORRECT_CRIT = 0.05; // default, replaced by the BaseData table
  static POWER_CORRECT = 0.2; // default, replaced by the BaseData table
  static POWER_CORRECT_MAX = 0.3; // default, replaced by the BaseData table
  static FATIGUE_ADD_DAMAGE = 2; // default, replaced by the BaseData table
  static LD_REPRESS = 0.1; // default, replaced by the BaseData table
  static readonly HURT_JOB_ADD = 0.2;
  static SSS_FIRE_HURT = 1.2; // default, replaced by the BaseData table
  static SSS_ICE_HURT = 1.2; // default, replaced by the BaseData table
  static SSS_YUN_HURT = 1.2; // default, replaced by the BaseData table

  // Play speed and skipping.
  static readonly PLAY_SPEED = [1, 2, 3];
  static PLAY_SPEED_INDEX = 0;
  static PLAY_SPEED_PLAYER = 1;
  static PLAY_SPEED_NOW = 1;
  static PLAY_SPEED2_LEVEL = 1;
  static PLAY_JUMP_LEVEL = 1;
  static PLAY_GUIDE_JUMP_TIME = 10;
  static readonly BATTLE_FRAME_LOOP_TIME = 20;

  // Presentation. The battle scene sets some of these values from the game configuration.
  static readonly BATTLE_BEGIN_BEFORE_MV = 200;
  static readonly BEGIN_RUN_IN_X = 260;
  static readonly BEGIN_RUN_IN_Y = 0;
  static readonly BG_IMG_UNIT_WIDTH = 512;
  static readonly BG_IMG_UNIT_HEIGHT = 512;
  static readonly COEF_EFF_DIS_WIDTH = 0.5;
  static readonly DIE_GROUND_TIME = 1200;
  static readonly EFF_PLAY_FRAME_TIME = 60;
  // Ids of effects that are started by code and not by a skill
  static readonly EFF_DIZZY = 31;
  /** Shown when reserves arrive in a city war, or when a skill strengthens a legion there. */
  static readonly EFF_CHEER = 80;
  static readonly EFF_CITY_SINKS = 183;
  /**
   * Shown when a skill has reduced the fatigue of groups in a city war: the first effect for the skill of a legion
   * member, the second for the skill of the legion's leader.
   */
  static readonly EFF_RESTED_BY_MEMBER = 207;
  static readonly EFF_RESTED = 208;
  static readonly EFF_BOSS_STRIKES = 305;
  static readonly EFF_P_SKILL_PRE = 901;
  static readonly EFF_REVIVE = 902;
  static readonly EFF_RUSH_ATK = 903;
  static readonly EFF_RUSH_SHADOW = 904;
  static readonly EFF_SUMMON_DIE = 905;
  static readonly EFF_FALL = 906;
  static readonly END_DATA_TO_PLAY_TIME = 600;
  static readonly END_PANEL_FORCE_TIME = 1500;
  static readonly HP_BAR_W = 100;
  static readonly HP_BAR_H = 8;
  static readonly HP_BAR_B = 2;
  static readonly HP_BAR_BG_W = 104;
  static readonly HP_BAR_BG_H = 17;
  static readonly HP_BAR_ARMY_W = 40;
  static readonly HP_BAR_ARMY_H = 3;
  static readonly HP_BAR_ARMY_B = 1;
  static readonly HP_BAR_ARMY_BG_W = 42;
  static readonly HP_BAR_ARMY_BG_H = 5;
  static readonly MP_BAR_H = 3;
  static readonly HURT_RED_TIME = 110;
  static readonly RUSH_HERO_SHADOW = 1.4;
  static SCALE_EFF = 1;
  static readonly SCALE_HEJI_SKILL = 1.2;
  static SCALE_MAP = 1;
  static SCALE_POWER_SKILL = 1.3;
  static POWER_SKILLEFF_Y_DIS = 1;
  static UINIT_PIVOTX = 150;
  static UINIT_PIVOTY = 150;
  static readonly WIN_SHOW_TIME = 1800;
  static readonly WIN_SK = 'win';
  static readonly ZHANGU_SK = 'zhangu';
  static readonly WIN_SK_RES = 'res/spine/win.sk';
  static readonly ZHANGU_SK_RES = 'res/spine/zhangu.sk';

  // Switches in the developers' panel
  static BATTLE_MUST_WIN = false;
  static BUFF_DISPLAY = false;
  static EFF_DISPLAY = true;
}
