/** Settings of the battle's presentation. `TEXT_PLAY_…` are for floating texts: offsets in pixels, times in ms. */
export class BattleViewConfig {
  /**
   * Whether the player defends. Positions and directions are then turned by 180 degrees, so that his side is on the
   * left.
   */
  static REVERSE = false;
  static WIDTH = 1334;
  static HEIGHT = 750;
  /**
   * Area in which units move on the map, and area in which they are shown. Each is given by its middle and half its
   * length, as shares of the map's size.
   */
  static readonly SPREAD_X = { middle: 0.5, half: 0.45, shownMiddle: 0.5, shownHalf: 0.455 };
  static readonly SPREAD_Y = { middle: 0.5, half: 0.33, shownMiddle: 0.675, shownHalf: 0.27 };
  /**
   * Current adjustment of the display, so that the battle fills the field: offset (`x`, `y`) and stretching (`wide`,
   * `high`).
   */
  static readonly CAMERA = { x: 0, y: 0, wide: 1, high: 1 };
  /**
   * Vertical factor for the positions of all units. Very wide screens cut off the lower edge of the field, so it is
   * below 1 there. Otherwise the lowest units would be cut off, too.
   */
  static FLATTENING = 1;
  /** Highest place on the field for the names of skills. Above it, the health bars of both sides would cover them. */
  static SKILL_NAMES_TOP = 0;
  /**
   * Highest and lowest place on the field for the feet of units. Outside, the edge of the screen or its bars hide them.
   */
  static readonly FEET = { top: 264, bottom: 712 };
  /** Scale of the battlefield on the screen. */
  static SCALE = 1;
  static UNIT_SCALE_UNIT = 1;
  static UNIT_SHOW_SCALE = 1.2;

  static DISPLAY_EFFECT = true;
  static DISPLAY_HORSE = true;
  static DISPLAY_NAME = true;
  static DISPLAY_TXT = true;
  static DISPLAY_HD = true;
  /** Units stop behind allies in their way. Must be off if the server has to get the same outcome. */
  static DISPLAY_BLOCK = false;
  static JUMP = false;

  static readonly DIR_RESERVER: Readonly<Record<number, number>> = { 0: 4, 1: 5, 2: 6, 3: 7, 4: 0, 5: 1, 6: 2, 7: 3 };
  static readonly BATTLE_MAP_ANGLE = 8;
  /** Pictures of artifacts by the fourth digit of their skills' ids. */
  static readonly GodWeaponSkillKeyMap: Readonly<Record<string, string>> = { 3: '300', 6: '600', 8: '800' };

  static readonly TEXT_PLAY_OFFSET_H_Y = -64;
  static readonly TEXT_PLAY_OFFSET_S_Y = -44;
  static readonly TEXT_PLAY_OFFSET_Y1 = -26;
  static readonly TEXT_PLAY_OFFSET_Y2 = -70;
  static readonly TEXT_PLAY_T1 = 220;
  static readonly TEXT_PLAY_T2 = 560;
  static readonly TEXT_PLAY_T3 = 320;
  static readonly TEXT_PLAY_CRIT_SCALE1 = 1.15;
  static readonly TEXT_PLAY_CRIT_SCALE2 = 1.4;
  static readonly TEXT_PLAY_CRIT_OFFSET_Y1 = -30;
  static readonly TEXT_PLAY_CRIT_OFFSET_Y2 = -74;
  static readonly TEXT_PLAY_CRIT_T1 = 300;
  static readonly TEXT_PLAY_CRIT_T2 = 520;
}
