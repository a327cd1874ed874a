/** Settings of the battle's presentation, shared by all of it. Texts that float: offsets in stage units, times in ms. */
export class BattleViewConfig {
  /** The player defends: positions and directions are turned by half a turn, so that his side stands on the left. */
  static REVERSE = false;
  static WIDTH = 1334;
  static HEIGHT = 750;
  /** Where units go on the map, and where they are shown: middle and half length, as shares of its size. */
  static readonly SPREAD_X = [0.5, 0.45, 0.5, 0.455];
  static readonly SPREAD_Y = [0.5, 0.33, 0.615, 0.31];
  /** How a battle is shown now: moved as a whole, and its places further apart, so that it fills the field. */
  static readonly CAMERA = { x: 0, y: 0, wide: 1, high: 1 };
  /** The stage's scale on the screen. */
  static SCALE = 1;
  static UNIT_SCALE_UNIT = 1;
  static UNIT_SHOW_SCALE = 1.2;

  static DISPLAY_EFFECT = true;
  static DISPLAY_HORSE = true;
  static DISPLAY_NAME = true;
  static DISPLAY_TXT = true;
  static DISPLAY_HD = true;
  /** Off wherever the server must come to the same outcome. */
  static DISPLAY_BLOCK = false;
  static JUMP = false;

  static readonly DIR_RESERVER: Readonly<Record<number, number>> = { 0: 4, 1: 5, 2: 6, 3: 7, 4: 0, 5: 1, 6: 2, 7: 3 };
  static readonly BATTLE_MAP_ANGLE = 8;
  /** From the fourth digit of an artifact skill's id to the picture of the artifact. */
  static readonly GodWeaponSkillKeyMap: Readonly<Record<string, string>> = { 3: '300', 6: '600', 8: '800' };

  static readonly TEXT_PLAY_OFFSET_H_Y = -142;
  static readonly TEXT_PLAY_OFFSET_S_Y = -88;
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
