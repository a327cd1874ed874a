/** Constants of the game: ids of attributes, keys of stored values, and numbers of the maps. */
export class GameConstants {
  // Ids of the player's attributes. A resource has the id of its item. The level has the highest id, so that updates
  // apply it last.
  static readonly PLAYER_ATTR_GOLD = 10001;
  static readonly PLAYER_ATTR_SILVER = 10002;
  static readonly PLAYER_ATTR_FOOD = 10003;
  static readonly PLAYER_ATTR_WOOD = 10004;
  static readonly PLAYER_ATTR_STONE = 10005;
  static readonly PLAYER_ATTR_IRON = 10006;
  static readonly PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH = 10011;
  static readonly PLAYER_ATTR_EXP = 10021;
  static readonly PLAYER_ATTR_HOME_BOOM_LV = 20150;
  static readonly PLAYER_ATTR_HOME_BOOM_EXP = 20151;
  static readonly PLAYER_ATTR_TERRITORY_LEVEL = 20152;
  static readonly PLAYER_MAX_POWER = 20190;
  static readonly PLAYER_ATTR_YUANZHENG_MONEY = 20191;
  static readonly PLAYER_ATTR_RMAPCOLLECTARMYFOODNUM = 20192;
  static readonly PLAYER_ATTR_LAST_REFRESH_TILI_TIME = 20193;
  static readonly PLAYER_ATTR_HUNTWILDLV = 20194;
  static readonly PLAYER_ATTR_WORLDLV = 20195;
  static readonly PLAYER_ATTR_VIPEXP = 20196;
  static readonly PLAYER_ATTR_VIPLV = 20197;
  static readonly PLAYER_ATTR_LV = 20199;

  // Keys of values that are stored on the device for each player.
  static readonly GAME_STORAGE_ACTIVITY_EXCHANGE_FILTER = 'ACTIVITY_EXCHANGE_FILTER';
  static readonly GAME_STORAGE_ACTIVITY_POINTS_SHOP_RED_DOT = 'ACTIVITY_POINTS_SHOP_RED_DOT';
  static readonly GAME_STORAGE_ACTIVITY_POP_TIME = 'ACTIVITY_POP_TIME';
  static readonly GAME_STORAGE_ACTIVITY_RED_DOT = 'ACTIVITY_RED_DOT';
  static readonly GAME_STORAGE_CITY_WAR_SKILL_INFO = 'CITY_WAR_SKILL_INFO';
  static readonly GAME_STORAGE_CROSSSERVER_SEE_BUILD = 'CROSSSERVER_SEE_BUILD';
  static readonly GAME_STORAGE_FIRST_VIEW_BUILD_AUTO_CREATE_RESULT = 'FIRST_VIEW_BUILD_AUTO_CREATE_RESULT';
  static readonly GAME_STORAGE_FIRST_WISH = 'FIRST_WISH';
  static readonly GAME_STORAGE_GOD_OF_WAR_TEAM_TIP = 'GOD_OF_WAR_TEAM_TIP';
  static readonly GAME_STORAGE_HERO_QUALITY_RED_DOT = 'HERO_QUALITY_RED_DOT';
  static readonly GAME_STORAGE_ITEM_EXCHANGE_HELP = 'ITEM_EXCHANGE_HELP';
  static readonly GAME_STORAGE_LEGION_GETTING_STRONGER_0 = 'LEGION_GETTING_STRONGER_0';
  static readonly GAME_STORAGE_LEGION_GETTING_STRONGER_1 = 'LEGION_GETTING_STRONGER_1';
  static readonly GAME_STORAGE_LEGION_POPUP_HELP = 'LEGION_POPUP_HELP';
  static readonly GAME_STORAGE_LEGION_POPUP_RECRUIT = 'LEGION_POPUP_RECRUIT';
  static readonly GAME_STORAGE_LEGION_POPUP_TASK_TIME = 'LEGION_POPUP_TASK_TIME';
  static readonly GAME_STORAGE_LEGION_TASK_PRIVATE_ID = 'LEGION_TASK_PRIVATE_ID';
  static readonly GAME_STORAGE_LEGION_TASK_PUBLIC_ID = 'LEGION_TASK_PUBLIC_ID';
  static readonly GAME_STORAGE_OFFICERREPORT_RED_DOT = 'OFFICERREPORT_RED_DOT';
  static readonly GAME_STORAGE_PALACE_COMMAND_VIEW_TIME = 'PALACE_COMMAND_VIEW_TIME';
  static readonly GAME_STORAGE_PALACE_MINISTER_VIEW_TIME = 'PALACE_MINISTER_VIEW_TIME';
  static readonly GAME_STORAGE_PALACE_POP_VIEW_TIME = 'PALACE_POP_VIEW_TIME';
  static readonly GAME_STORAGE_PALACE_VISIT_LIST_TIME = 'PALACE_VISIT_LIST_TIME';
  static readonly GAME_STORAGE_PALACE_VISIT_TWEEN = 'PALACE_VISIT_TWEEN';
  static readonly GAME_STORAGE_POP_VIEW_BUILD_AUTO_CREATE_RESULT = 'POP_VIEW_BUILD_AUTO_CREATE_RESULT';
  static readonly GAME_STORAGE_RYTX_MB = 'RYTX_MB';
  static readonly GAME_STORAGE_SERVER_MISSION = 'SERVER_MISSION';
  static readonly GAME_STORAGE_SHOP_RED_DOT = 'SHOP_RED_DOT';
  static readonly GAME_STORAGE_TRIGGER_GIFT = 'TRIGGER_GIFT';
  static readonly GAME_STORAGE_VIEW_MISSION_PERSON_TIME = 'VIEW_MISSION_PERSON_TIME';

  // Constants of heroes. `HERO_RANK_COLOR` has a color for each quality. It is also used for the training rank behind a
  // hero's name: "+2" has the color with index 3.
  static readonly HERO_RANK_COLOR: readonly string[] = [
    '#efe3c8',
    '#b9c1cd',
    '#7fd097',
    '#7fb2ee',
    '#c596e8',
    '#f3ad58',
    '#f0705c',
    '#ffd76a',
  ];
  static readonly BATTLE_HERO_BORDER_COLOR: readonly string[] = [
    '#12161d',
    '#2b313b',
    '#1d3f29',
    '#1c3557',
    '#3c2355',
    '#593612',
    '#571d16',
    '#5a4312',
  ];
  static readonly HERO_TEMPLATE_KEY: readonly string[] = [
    'name',
    'potential',
    'job',
    'country',
    'sex',
    'type',
    'needSoul',
    'heroYuan',
    'talentSkill',
    'army2',
    'profession',
  ];
  static readonly GAMWE_ATTRIBUTES_TOTAL: readonly string[] = [
    'atk',
    'def',
    'maxhp',
    'force',
    'inte',
    'cmd',
    'hit',
    'dodge',
    'crit',
    'decrit',
    'dmgadd',
    'dmgreduce',
  ];
  /** Item ids of the experience books, the weakest first. */
  static readonly LV_UP_ITEM_ID: readonly number[] = [20077, 20078, 20079, 20080];

  // Constants of the home map, the world map and the field maps.
  static readonly HOME_MAP_MOVE_TIME = 300;
  static readonly WORLD_MAP_CITY_MAX_NUMBER = 24;
  static readonly WMAP_WIDTH = 6144;
  static readonly WMAP_HEIGHT = 4096;
  static readonly NPC_LEGION_UID = 1;
  static readonly SYSTEM_UID = 0;
  /**
   * Id of the stamina that attacks on the field map cost. The prices for buying stamina have the same id in the table
   * `PURCHASE`.
   */
  static readonly RMAP_POWER = GameConstants.PLAYER_ATTR_QINHUANGPHYSICALSTRENGTH;
  static readonly RMAPYSCELE = 1000;
  static readonly RESOU_MAP_STAMINA_ID = 40022;
  static readonly RESOU_MAP_PROTECTION_ID = 40025;
  static readonly RESOU_MAP_AREA_SIZE_X = 20;
  static readonly RESOU_MAP_AREA_SIZE_Y = 20;
  static readonly HEGEMONY_GRAIL = 30285;
  static readonly CHAT_LINK_TYPE_RMAP_POS = 1;

  // Some apps show the client as one of their small games and draw their own buttons over its upper edge. These pixels
  // stay free for the buttons: above windows, and at the right of resource bars.
  static readonly QL_GAME_WIN_DIF = 60;
  static readonly QL_GAME_CLOSE_DIF = 120;
}
