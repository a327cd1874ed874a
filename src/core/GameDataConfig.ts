import type { TextId } from './texts';
/** Constants of the game's data. The tables and the server use the same values. */
export class GameDataConfig {
  // Kinds of costs and rewards: the first field of a reward text.
  static readonly COST_TYPE_ITEM = 3;
  static readonly COST_TYPE_HERO = 4;
  static readonly COST_TYPE_HERO_STAR = 5;
  static readonly COST_TYPE_TSKILLS = 7;
  static readonly COST_TYPE_ASKILL = 8;
  static readonly COST_TYPE_SKILL = 9;
  static readonly COST_TYPE_HORSE = 10;
  static readonly COST_TYPE_TREASURE = 12;
  static readonly COST_TYPE_ARMY = 13;

  // Ids of resources. Resources are also attributes of the player.
  static readonly RESOURCE_ID_GOLD = 10001;
  static readonly RESOURCE_ID_SILVER = 10002;
  static readonly RESOURCE_ID_FOOD = 10003;
  static readonly RESOURCE_ID_MU = 10004;
  static readonly RESOURCE_ID_SHI = 10005;
  static readonly RESOURCE_ID_TIE = 10006;
  static readonly RESOURCE_ID_MI_YIN = 10008;
  static readonly RESOURCE_ID_SI_JIN = 10009;
  static readonly RESOURCE_ID_COLOR_GOLD = 10010;
  static readonly RESOURCE_ID_TI_LI = 10011;
  static readonly RESOURCE_ID_EXP = 10021;
  static readonly RESOURCE_ID_LEGION_EXP = 10025;
  static readonly RESOURCE_ID_JUN_GONG = 10026;
  static readonly RESOURCE_ID_LEGION_PRESTIGE = 10027;
  static readonly RESOURCE_ID_VISIT = 10028;
  static readonly RESOURCE_ID_LONG_BI = 10029;
  static readonly RESOURCE_ID_DAI_BI = 10031;
  static readonly RESOURCE_ID_PAY_CARD = 20106;
  static readonly RESOURCE_ID_CHANGE_NAME = 20116;
  static readonly RESOURCE_ID_DI_WANG_LING = 20117;
  static readonly RESOURCE_ID_JIU = 20121;
  static readonly RESOURCE_ID_JIU_HUI_JUAN = 20122;
  static readonly RESOURCE_ID_PUB_GOD = 20123;
  static readonly RESOURCE_ID_PUB_HERORECUIT = 20124;
  static readonly RESOURCE_ID_ARRAY_FLAG = 20175;
  static readonly RESOURCE_ID_CITY_DEMOTION_CARD = 33008;

  static readonly ITEM_TYPE_ITEM = 2;
  static readonly ITEM_TYPE_USE = 3;
  static readonly ITEM_TYPE_EQUIP = 5;
  static readonly ITEM_TYPE_GEM = 6;
  static readonly ITEM_TYPE_HERO_FRAGMENT = 7;
  static readonly ITEM_TYPE_ARTIFACT_FRAGMENT = 8;
  static readonly ITEM_TYPE_MOUNTS_FRAGMENT = 9;
  static readonly ITEM_TYPE_CD = 10;
  static readonly ITEM_TYPE_SPECTRUM = 11;
  static readonly ITEM_TYPE_ARMY_FRAGMENT = 12;
  static readonly ITEM_TYPE_GSTONE = 13;
  static readonly ITEM_TYPE_LEGION = 16;
  static readonly ITEM_TYPE_EQUIP_MATERIAL = 17;
  static readonly ITEM_TYPE_PHANTOM = 22;
  static readonly ITEM_TYPE_CITY_LOOK = 23;

  static readonly ITEM_QUALITY_1 = 1;
  static readonly ITEM_QUALITY_2 = 2;
  static readonly ITEM_QUALITY_3 = 3;
  static readonly ITEM_QUALITY_4 = 4;
  static readonly ITEM_QUALITY_5 = 5;
  static readonly ITEM_QUALITY_6 = 6;
  static readonly MAX_ITEM_QUALITY = 7;
  static readonly MAX_EQUIP_QUALITY = 6;

  // Values of an item's `funid`, which decides what using the item does.
  static readonly ITEM_USE_FUNID_1 = 1;
  static readonly ITEM_USE_FUNID_2 = 2;
  static readonly ITEM_USE_FUNID_3 = 3;
  static readonly ITEM_USE_FUNID_5 = 5;
  static readonly ITEM_USE_FUNID_11 = 11;
  static readonly ITEM_USE_FUNID_13 = 13;
  static readonly ITEM_USE_FUNID_14 = 14;
  static readonly ITEM_USE_FUNID_15 = 15;
  static readonly ITEM_USE_FUNID_42 = 42;
  static readonly ITEM_USE_FUNID_101 = 101;
  static readonly ITEM_USE_FUNID_108 = 108;
  static readonly ITEM_USE_FUNID_110 = 110;
  static readonly ITEM_USE_FUNID_111 = 111;
  static readonly ITEM_USE_FUNID_113 = 113;
  static readonly ITEM_USE_FUNID_114 = 114;
  static readonly ITEM_USE_FUNID_115 = 115;

  static readonly BUILD_ID_DA_DIAN = 1;
  static readonly BUILD_ID_XUE_YUAN = 2;
  static readonly BUILD_ID_BARRACK = 3;
  static readonly BUILD_ID_TAX = 4;
  static readonly BUILD_ID_TEMPLE = 5;
  static readonly BUILD_ID_YANWU = 6;
  static readonly BUILD_ID_PUB = 7;
  static readonly BUILD_ID_CRAFTSMEN_SHOP = 8;
  static readonly BUILD_ID_MARKET_SHOP = 9;
  static readonly BUILD_ID_LEGION = 10;
  static readonly BUILD_ID_ACTIVITY = 11;
  static readonly BUILD_ID_RES_WAREHOUSE = 12;
  static readonly BUILD_ID_BATTLE = 13;
  static readonly BUILD_ID_NONG_TIAN = 14;
  static readonly BUILD_ID_MIN_HU = 15;
  static readonly BUILD_ID_FA_MU_CHANG = 16;
  static readonly BUILD_ID_CAI_SHI_CHANG = 17;
  static readonly BUILD_ID_TIE_KUANG_CHANG = 18;
  static readonly BUILD_ID_KONG_DI = 19;
  static readonly BUILD_ID_NEXT_KONG_DI = 20;
  static readonly BUILD_ID_MI_YIN = 21;
  static readonly BUILD_ID_SI_JIN = 22;
  /** Buildings with this type or a higher one are only decoration: the player cannot use them. */
  static readonly BUILD_TYPE_SHELTER = 2000;

  static readonly BUILD_UPLEVEL_NEED_JIAN_ZHU = 1;
  static readonly BUILD_UPLEVEL_NEED_PLAYER_LEVEL = 2;
  static readonly BUILD_UPLEVEL_NEED_FUN_ID = 3;
  static readonly BUILD_UPLEVEL_NEED_ITEM = 4;
  static readonly BUILD_UPLEVEL_PARAM_PROPERTYS = 1;
  static readonly BUILD_UPLEVEL_PARAM_PROPERTY = 2;
  static readonly BUILD_UPLEVEL_PARAM_LANGUAGE = 3;
  static readonly BUILD_UPLEVEL_PARAM_STATIONED_NUM = 4;
  /**
   * For each slot of the building queue: 1 if the slot needs the player's attention and causes a red dot, otherwise 0.
   */
  static readonly BUILD_QUEUE_RED = [0, 0, 0, 0];

  // Keys in `PropertySData` consist of a type (`PROPENTY_S_TYPE_…`) and the name of a resource (`PROPENTY_S_OBJECT_…`).
  static readonly PROPENTY_S_OBJECT_MONEY = 'money';
  static readonly PROPENTY_S_OBJECT_FOOD = 'food';
  static readonly PROPENTY_S_OBJECT_WOOD = 'wood';
  static readonly PROPENTY_S_OBJECT_STONE = 'stone';
  static readonly PROPENTY_S_OBJECT_IRON = 'iron';
  static readonly PROPENTY_S_OBJECT_SILVER = 'silver';
  static readonly PROPENTY_S_OBJECT_GOLD = 'gold';
  static readonly PROPENTY_S_TYPE_S = 's';
  static readonly PROPENTY_S_TYPE_M = 'm';
  static readonly PROPENTY_S_TYPE_R = 'r';
  static readonly PROPENTY_S_TYPE_B = 'b';
  static readonly PROPENTY_S_TYPE_RT = 'rt';
  static readonly PROPENTY_S_TYPE_BT = 'bt';
  static readonly PROPENTY_S_TYPE_CON = 'con';
  static readonly PROPENTY_S_TYPE_ARMS = 'arms';
  static readonly PROPENTY_S_TYPE_UNIT = 'unit';
  // Keys of a hero's bonuses on field maps: gathering speed, carrying capacity, marching speed to hunt and marching
  // speed to gather.
  static readonly PROPENTY_S_TYPE_PSPD = 'pspd_QinHuang';
  static readonly PROPENTY_S_TYPE_PCOUNT = 'pcount_QinHuang';
  static readonly PROPENTY_S_TYPE_P_H = 'h_QinHuang';
  static readonly PROPENTY_S_TYPE_P_P = 'p';
  static readonly PROPENTY_S_TYPE_P_PSPD = 'pspd_QinHuang';
  static readonly PROPENTY_S_TYPE_P_PCOUNT = 'pcount_QinHuang';

  static readonly PROPENTY_TYPE_ATK = 'atk';
  static readonly PROPENTY_TYPE_DEF = 'def';
  static readonly PROPENTY_TYPE_MAXHP = 'maxhp';
  static readonly PROPERTY_VALUE_TYPE_PERCENTAGE = 'Per';
  static readonly PROPERTY_VALUE_TYPE_DIF = 'Dif';
  static readonly PROPERTY_VALUE_TYPE_HERO = 'Hero';
  /** Attributes whose two numbers are both shares: the bonus is `flat` × (1 + `share`), see `parseAttributes`. */
  static readonly SPECIAL_PROPERTY: readonly string[] = ['dmgadd', 'dmgreduce'];

  // Colours of texts.
  static readonly RGB_C_WHITE = '#ffffff';
  static readonly RGB_C_Black = '#12161d';
  static readonly RGB_C_Grey = '#8f98a6';
  static readonly RGB_C_CREAM = '#efe3c8';
  static readonly RGB_C_Yellow = '#ffd76a';
  static readonly RGB_C_GREEN = '#6fcf8f';
  static readonly RGB_C_GREEN2 = '#56a36b';
  static readonly RGB_C_BLUE = '#6fa4e0';
  static readonly RGB_C_PURPLE = '#b884dd';
  static readonly RGB_C_ORANGE = '#eba34a';
  static readonly RGB_C_RED = '#e2604c';
  static readonly RGB_C_RED2 = '#cf4a3a';
  /** Text colour of a value that a bonus has raised. */
  static readonly RGB_C_JiaChengColor = '#6fcf8f';
  /** Text colour of a requirement that is met. */
  static readonly RGB_C_ZiSeManZuLvColor = '#6fcf8f';
  /** Text colour of a requirement that is not met. */
  static readonly RGB_C_JINGSHIHONGColor = '#f0705c';
  static readonly RGB_C_JINGSHIHONGColor_special = '#c98a80';
  static readonly RGB_1 = '#efe3c8';
  static readonly RGB_2 = '#ffd76a';
  static readonly RGB_3 = '#8f98a6';

  // Rankings whose rewards are in the table `RANK_AWARD`.
  /** Players by their damage to the world boss. */
  static readonly RANK_AWARD_TYPE_3 = 3;
  /** Players in the race between all legions. */
  static readonly RANK_AWARD_TYPE_8 = 8;
  /** Players by the armies that they have defeated in city wars. */
  static readonly RANK_AWARD_TYPE_18 = 18;
  /** Players by their damage to the boss of their legion. */
  static readonly RANK_AWARD_TYPE_20 = 20;
  /** Legions in the war for the throne: the first group. */
  static readonly RANK_AWARD_TYPE_23 = 23;
  /** Players in the archery contest. */
  static readonly RANK_AWARD_TYPE_25 = 25;
  /** Legions in the war for the throne: the second group. */
  static readonly RANK_AWARD_TYPE_26 = 26;
  /** Players by the troop groups that they have defeated in defence of cities. */
  static readonly RANK_AWARD_TYPE_27 = 27;
  /** The same during the counterattack, an event in which computer players attack all cities. */
  static readonly RANK_AWARD_TYPE_28 = 28;
  /** Players by the soldiers that they have killed in city wars today. */
  static readonly RANK_AWARD_TYPE_29 = 29;
  /** Players by the soldiers that they have killed on the field map today. */
  static readonly RANK_AWARD_TYPE_30 = 30;
  /** Legions by their prestige of this week. */
  static readonly RANK_AWARD_TYPE_31 = 31;
  /** Players in the western campaign. */
  static readonly RANK_AWARD_TYPE_40 = 40;
  /** Servers in the war between all four servers. */
  static readonly RANK_AWARD_TYPE_49 = 49;
  /** Players in the limited-time arena. */
  static readonly RANK_AWARD_TYPE_51 = 51;
  /** Servers in the king war and the duels of a season (contest of four servers). */
  static readonly RANK_AWARD_TYPE_116 = 116;

  static readonly SHOP_TYPE_JI_SHI = 8;
  static readonly SHOP_TYPE_TIME_LIMIT = 9;
  static readonly SHOP_TYPE_FACTION = 10;
  static readonly SHOP_TYPE_GEM = 11;
  static readonly SHOP_TYPE_TREASURE = 12;
  static readonly SHOP_TYPE_FB_DW = 13;
  static readonly SHOP_TYPE_FB_YXSL = 14;
  static readonly SHOP_TYPE_FB_GWLR = 15;
  static readonly SHOP_TYPE_CROSS = 16;
  static readonly SHOP_TYPE_GODOFWAR = 17;
  static readonly SHOP_TYPE_TOWER = 18;
  static readonly SHOP_TYPE_ZSXY = 19;
  static readonly SHOP_TYPE_SSMJ = 20;
  static readonly SHOP_TYPE_XB = 21;
  static readonly SHOP_TYPE_ARMY = 22;
  static readonly SHOP_TYPE_OFFICER = 23;
  static readonly SHOP_TYPE_PHANTOM = 24;
  static readonly SHOP_TYPE_RES_BUNDLE = 25;
  static readonly SHOP_TYPE_AREAN = 26;
  static readonly SHOP_TYPE_ARENA_RANK = 27;
  static readonly SHOP_TYPE_EQUIP_MATERIAL = 28;
  static readonly SHOP_TYPE_BUILD_CD = 29;
  static readonly SHOP_TYPE_TECH_CD = 30;
  static readonly SHOP_TYPE_MARCH_CD = 31;
  static readonly SHOP_TYPE_BUILD_AUTO_CREATE = 32;

  // Ids of products: rows of the table `RECHARGE`.
  /** Card of the activity with the pay discount. */
  static readonly RECHARGE_ID_2060060 = 2060060;
  // War order of an activity, alone and with extra levels. The names do not show the ids: the table, and requests to
  // buy these products, contain 4075 and 4076.
  static readonly RECHARGE_ID_2090068 = 4075;
  static readonly RECHARGE_ID_2090128 = 4076;
  /** Privilege card. */
  static readonly RECHARGE_ID_2120030 = 2120030;
  // War order of the task window, alone and with extra levels.
  static readonly RECHARGE_ID_2130098 = 2130098;
  static readonly RECHARGE_ID_2130128 = 2130128;
  // Savings funds. Only the second one is sold.
  static readonly ACTIVITY_FUND_LITTLE = 4101;
  static readonly ACTIVITY_FUND_BIG_2 = 4102;
  // Recruit passes: the small one and the great one.
  static readonly ACTIVTYU_RECRUIT_SUB = 4111;
  static readonly ACTIVTYU_RECRUIT_SUB_2 = 4112;
  // Kinds of subscription cards: month, week and life card.
  static readonly RECHARGE_CARDTYPE_YK = 1;
  static readonly RECHARGE_CARDTYPE_ZK = 2;
  static readonly RECHARGE_CARDTYPE_ZSK = 3;

  static readonly HERO_COUNTRY_END = 3;
  static readonly HERO_JOB_END = 5;
  /** Heroes with a job number up to this one fight at close range. */
  static readonly CLOSE_HERO_MAX = 3;
  static readonly HERO_QUALITY_SSS = 6;
  /** The lowest grade of heroes and troops. Lists that are sorted by grade start with this grade. */
  static readonly AANDH_DEFUALT = 2;
  static readonly HERO_STAR = 10;
  /** Heroes with up to this number of stars have no awakened skill. Each of the next four stars awakens one skill. */
  static readonly HERO_WITHOUT_UPSKILL = 5;
  /** Number of hero stars at which the skill of each slot awakens. */
  static readonly HERO_UPSKILL_STAR: readonly number[] = [6, 7, 8, 9];
  /** Difference between the id of a skill and the id of its awakened form. */
  static readonly HERO_UP_SKILL = 5000000;
  static readonly HERO_MAX_FATE_LENGTH = 11;
  /** Ids of the game features that open the tabs of the hero window, in the order of the tabs. */
  static readonly HERO_FUNCTION_LEVEL: readonly number[] = [
    20100, 20200, 20300, 20400, 20500, 20600, 20700, 20800, 20900, 21000,
  ];
  static readonly HERO_SKILL_ID = 20024;
  // Item ids of universal souls, one for each grade of heroes: such a soul can be used in place of a missing soul of
  // any hero of that grade. The ids that end in `SELECT_BOX` are boxes from which the player chooses one soul.
  static readonly HERO_SOUL = 20501;
  static readonly HERO_USESOUL = 20502;
  static readonly HERO_LEGENGDSOUL = 20503;
  static readonly HERO_GODSOUL = 20504;
  static readonly HERO_SELECT_BOX = 20511;
  static readonly HERO_USESELECT_BOX = 20512;
  static readonly HERO_LEGENGDSELECT_BOX = 20513;
  static readonly HERO_GODSSELECT_BOX = 20514;
  static readonly HERO_JX_STONE = 20601;
  static readonly HERO_JX_STONEPIECE = 20602;
  /**
   * Item type of talent stones, and the base of their ids: the id of a hero's stone is this base plus the hero's id.
   */
  static readonly HERO_TALENT_STO = 14;
  static readonly HERO_TALENT_STONE = 140000;

  static readonly ARMY_STAR = 10;
  static readonly ARMY_SOUL = 20521;
  static readonly ARMY_USESOUL = 20522;
  static readonly ARMY_LENGEDSOUL = 20523;
  static readonly ARMY_GODSOUL = 20524;
  static readonly ARMY_JXSTONE = 20611;
  static readonly ARMY_JXSTONE_PIECE = 20612;
  static readonly ARMY_XILIAN_ITEM = 20621;
  static readonly ARMY_ZHUFU_ITEM = 20622;
  static readonly ARMY_REFRESH_MIN_LEVEL = 30;
  static readonly ARMY_REFRESH_RED = 20;
  static readonly ARMY_TALENT_SITE = 5;
  static readonly ARMY_ADD_MAXSITE = 6;
  /** Item id of the weakest experience book. The three stronger books have the next ids. */
  static readonly LEVEL_UP_BOOK_1 = 20077;

  // Text ids of the numerals from 1 to 10.
  static readonly CHINA_NUM: readonly TextId[] = [
    102011, 102012, 102013, 102014, 102015, 102016, 102017, 102018, 102019, 102020,
  ];
  /**
   * Text ids of the names of guards, cavalry, spearmen, archers and strategists. The first three jobs fight at close
   * range.
   */
  static readonly ARMY_NAME: readonly TextId[] = [101005, 101009, 101006, 101007, 101008];

  static readonly STONE_TYPE_ALL = 0;
  static readonly STONE_TYPE_COUNT = 6;
  static readonly LORD_EQUIPPOSITION_COUNT = 8;
  static readonly GodSkillLv = 10;
  static readonly PURCHASE_ID_WEST = 119;
  static readonly PURCHASE_ID_XB = 1181;
  static readonly ARENA_REWARD_TIME = '21:00';
  static readonly WEEKTIME = 604800;

  static readonly GAME_STORAGE_CITYWAR_AUTO_TIPS = 'CITYWAR_AUTO_TIPS';
  static readonly GAME_STORAGE_QINHUANG_AUTO_TIPS = 'QINHUANG_AUTO_TIPS';

  /**
   * Variant of the tutorial tables that this player uses, from the login reply: 2 for the B tables, any other value for
   * the A tables.
   */
  static guideType = 0;
  static IS_WHITE_USER = false;
  static IS_RESET_SERVETMISSION = false;
  static TEMLE_DRUM_RED = false;

  static formatCostType(type: number): number {
    return type === GameDataConfig.COST_TYPE_HERO_STAR ? GameDataConfig.COST_TYPE_HERO : type;
  }

  /** Returns the name that a resource has in the keys of `PropertySData`. */
  static changeItemIDToObject(id: number): string {
    switch (id) {
      case GameDataConfig.RESOURCE_ID_SILVER:
        return GameDataConfig.PROPENTY_S_OBJECT_MONEY;
      case GameDataConfig.RESOURCE_ID_FOOD:
        return GameDataConfig.PROPENTY_S_OBJECT_FOOD;
      case GameDataConfig.RESOURCE_ID_MU:
        return GameDataConfig.PROPENTY_S_OBJECT_WOOD;
      case GameDataConfig.RESOURCE_ID_SHI:
        return GameDataConfig.PROPENTY_S_OBJECT_STONE;
      case GameDataConfig.RESOURCE_ID_TIE:
        return GameDataConfig.PROPENTY_S_OBJECT_IRON;
      case GameDataConfig.RESOURCE_ID_MI_YIN:
        return GameDataConfig.PROPENTY_S_OBJECT_SILVER;
      case GameDataConfig.RESOURCE_ID_SI_JIN:
        return GameDataConfig.PROPENTY_S_OBJECT_GOLD;
      default:
        return '';
    }
  }
}
