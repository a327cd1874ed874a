import type { TableIds } from './TableRows';

/** The id of a setting from `Setting`. With this type, it cannot be used as the id of a text. */
type NamedSetting = number & { readonly kind: 'setting' };

/** An id of the table GameConfig. A number without a row does not compile. */
export type SettingId = Exclude<TableIds['GAMECONFIG'], TableIds['LANGUAGE']> | NamedSetting;

const named = <Name extends string>(ids: Record<Name, TableIds['GAMECONFIG']>) =>
  ids as Readonly<Record<Name, NamedSetting>>;

/**
 * Settings that several files use, and settings whose number is also the id of a text. Other settings are declared in
 * the file that uses them.
 */
export const Setting = named({
  /** The player's level from which the war drum can be activated for free. */
  DRUM_FREE_FROM: 100164,
  SCORE_RESETS: 713001,
  SCORE_RESET_PRICES: 713002,
  SCORE_SWIPE: 713003,
  DRUM_PACK: 713031,
  DRUM_STAR_PACK_UNTIL: 713032,
  DRUM_STAR_PACK: 713033,
  UNIVERSAL_SPIRITS: 713039,
  /** Seconds after a change of a court position in which the position cannot change again. */
  POST_LOCKED: 802013,
  FAVOURS_A_DAY: 506007,
  /** Number of missions a day whose reward the king may double. */
  DOUBLED_MISSIONS: 802041,
  MOST_FAVOURS: 506014,
  /** Hours of the day between which players cannot take or leave city offices: "from,until". */
  OFFICES_REST: 506009,
  /** Id of the buff that helps a new city officer to defend his office. */
  OFFICE_BUFF: 506010,
  /** Seconds for which the pay of a city office must accumulate before the officer can collect it. */
  PAY_DAY: 506011,
  FAVOURED_CITIES: 506012,
  /** Additional pay that a city officer receives each minute if his own legion owns the city. */
  LEGION_PAY: 506017,
  /**
   * Each fight for a city office adds to the player's rest: seconds for a victory, seconds for a defeat. The third
   * value is the remaining rest with which he can already fight again.
   */
  OFFICE_BREAKS: 802051,
  COURT_TIPS: 930031,
  EMPTY_POSTS: 802023,
  /**
   * Speech bubbles in the throne hall: how many people of a row speak, how many seconds their bubbles are shown, and
   * how many seconds pass until the next bubbles.
   */
  COURT_TALK: 930032,
  COURT_WALK: 506015,
  COURT_NEWS: 506016,
  /** Seconds between the opening of the king's treasure and the start of its collection. */
  TREASURE_NOTICE: 915057,
  /** Seconds for which the king's treasure can be collected. */
  TREASURE_LASTS: 915061,
  /** Prices of the first, second and further searches for a treasure of better quality. */
  TREASURE_SEARCHES: 915059,
  /** Prices of the first, second and further searches for another place of the treasure. */
  TREASURE_MOVES: 915058,
  /**
   * Frames around the places of treasures on the map, as "colour:width:height": first for ordinary places, then for the
   * chosen place.
   */
  TREASURE_FRAMES: 915062,
  BOSS_TREASURE_NOTICE: 918010,
  BOSS_TREASURE_LASTS: 918011,
  BOSS_COMES: 918009,
  /** Seconds for which an attacker strikes the world boss. */
  BOSS_BLOWS: 912011,
  /** While this many attackers are on the screen, further attacks of other players on the world boss are not shown. */
  BOSS_ATTACKERS: 912010,
  /** Gold prices of the buffs against the world boss. */
  BOSS_BUFF_PRICES: 912006,
  /**
   * On the server's first day, players can claim a reward chest until this many seconds before the first fight against
   * the world boss.
   */
  BOSS_FIRST_BOX: 912026,
  BARRED_BEFORE_BOSS: 915064,
  /** Silver that one gold buys. The next four ids are the same settings for food, wood, stone and iron. */
  SILVER_PER_GOLD: 100104,
  SECONDS_PER_GOLD: 100109,
  RECRUIT_CANDIDATES: 100207,
  GOLD_PER_SWEEP: 100403,
  /** Gold prices for turning over further reward cards, after the free ones. */
  CARD_PRICES: 105004,
  /** The level that is assumed for players and heroes whose level is unknown. */
  SUPPOSED_LEVEL: 105007,
  BONUSES_FROM_LEVEL: 105008,
  MOST_USED_AT_ONCE: 105013,
  MOST_REFRESHES: 105014,
  UNITS_SHOWN_FOR_ITEM: 105031,
  SUPPORT_STAR: 105036,
  COMPARISON_LINKS: 105037,
  CTRL4_FROM_LEVEL: 105038,
  PHONE_GIFT: 105046,
  WELFARE_TABS: 105048,
  PHANTOM_PRICES: 105051,
  DEFAULT_FIGURES: 105052,
  PHANTOM_CHANCES: 105054,
  /** Sections of a hero's description: "number:id of the game feature:title,…". */
  HERO_SECTIONS: 915084,
  /** Seconds after which an event's list of records scrolls to the next record. */
  RECORDS_ROLL_EVERY: 930005,
  WHEEL_PRICE: 108003,
  /**
   * Attempts at the challenge of a recruitment event: number of free attempts, and number of attempts that can be
   * bought.
   */
  CALL_CHALLENGES: 108032,
  CALL_CHALLENGE_PRICE: 108033,
  WHEEL_PRICE_OF_TEN: 108004,
  WHEEL_LUCK: 108005,
  WHEEL_FULL_LUCK: 108006,
  TIME_CUTS: 108040,
  LEVELS_WITH_TASKS_ORDER: 1022073,
  LEVELS_WITH_ORDER: 108019,
  MISSED_FESTIVAL_DAY_PRICE: 930009,
  /** Gold price of a missed day of a limited-time sign-in. */
  MISSED_DAY_PRICE: 108012,
  LEVELS_FOR_GOLD: 108017,
  TASKS_ORDER_LEVELS_FOR_GOLD: 108048,
  TASKS_ORDER_LEVEL_PRICES: 108047,
  LEVEL_PRICES: 108038,
  DIG_COST: 920014,
  /** Rebate for returning players: the payment that must be exceeded. */
  RETURN_PAYMENT: 930067,
  /** Rebate for returning players: the days of login with their reward. */
  RETURN_DAYS: 930069,
  /** Rebate for returning players: start and end of the event. */
  RETURN_WINDOW: 930070,
  QUIZ_ANSWER_TIME: 100186,
  SURVEY_REWARD: 108045,
  WINDS: 1127008,
  /** The bow in the archery event trembles. This is the largest distance from the true aim, in pixels. */
  ARCHERY_TREMOR: 1127002,
  /** Pixels by which the trembling bow moves in one step. */
  ARCHERY_TREMOR_STEP: 1127006,
  /** Milliseconds between two steps of the trembling bow. */
  ARCHERY_TREMOR_TICK: 1127007,
  ARCHERY_DRAW: 1127004,
  ARCHERY_PULL: 1127005,
  ARCHERY_MOVEMENTS: 1127009,
  ARCHERY_DISTANCES: 1127010,
  ARCHERY_RINGS: 1127011,
  /** Pixels by which the bow can be moved from the middle: left, up, right, down. */
  ARCHERY_ROOM: 1127013,
  ARCHERY_SWEEP: 1127014,
  ARCHERY_RADIUS: 1127015,
  GREAT_PASS_WITHOUT_CHOICE: 920004,
  DAILY_GIFT_FROM: 915034,
  GET_BACK_PRICE: 1019002,
  /** Seconds that a player's character in the quiz event needs to walk from the middle of the arena to its edge. */
  QUIZ_WALK: 100192,
  QUIZ_CLOSING: 100193,
  QUIZ_PAUSE: 100187,
  QUIZ_QUESTIONS: 100189,
  QUIZ_PLACES: 100191,
  SECOND_LINE_OF_DAYS: 915089,
  /** Pictures by kind of activity: "kind:background:hero:banner,…". */
  ACTIVITY_PICTURES: 108042,
  UNION_RESET_PRICE: 208001,
  /** Bonuses in the player's list of bonuses: "number_name_text_help,…". */
  BONUSES: 100115,
  HELP_MERIT: 100143,
  /** Emblems that every legion may use on its flag: "1:2:3". */
  LEGION_SIGNS: 100120,
  /** Flags that legions can choose: "background:colour,…". */
  LEGION_FLAGS: 100135,
  REVIVE_ITEM: 503010,
  /**
   * Number of troop groups of one legion from which a city counts as full. Each further group reduces the share of the
   * city's yield that every group there receives.
   */
  CITY_CROWD: 503023,
  AUTO_SLOT_PRICES: 1007016,
  MOST_CITY_REWARDS: 1007009,
  MOST_FIELD_REWARDS: 1007007,
  /** Seconds after a call to join a city war before the legion can be called again. */
  ASSEMBLY_PAUSE: 503019,
  /**
   * The food of an automatic city war lasts for this value multiplied by setting 503021 and divided by 60, in minutes.
   */
  FOOD_SPAN: 503022,
  REVIVAL_PRICES: 503011,
  FIRST_SHOP_RESET: 701014,
  SECOND_SHOP_RESET: 701015,
  THIRD_SHOP_RESET: 701016,
  /** The player's level from which he may declare wars. */
  WAR_FROM_LEVEL: 503001,
  /** Seconds without an attacker after which the attackers lose a war. */
  WAR_LOST_AFTER: 503002,
  /** Seconds after the start of a city war in which attackers may join and leave. */
  WAR_OPEN: 503006,
  /** Number of rows in the ranking of a city's defenders. */
  DEFENDERS_SHOWN: 501004,
  /** Reward for a player whose troop group beats another troop group in a city war. */
  DUEL_REWARD: 503012,
  /** Seconds before an attack by computer players from which a city counts as attacked. */
  NPC_ATTACK_NOTICE: 503014,
  /** Number of cities to which a legion can be called at the same time. */
  MOST_RALLIED: 100126,
  WARNING_SECONDS: 801021,
  /** Seconds for which a city cannot be attacked after a war, by the city's grade: "grade 1:grade 2:…". */
  PROTECTION_BY_GRADE: 503017,
  /**
   * Seconds between the declaration of a war and its start. A truce is also announced this many seconds before it
   * begins.
   */
  WAR_NOTICE: 503016,
  /** Hours of the day at which the nightly truce of the cities begins and ends. */
  TRUCE_BEGINS: 501002,
  TRUCE_ENDS: 501003,
  /**
   * Truce of the cities because of the evening's war for the throne: how many seconds before that war the truce begins,
   * and how many seconds it lasts.
   */
  THRONE_LOCK: 802029,
  /** Like `THRONE_LOCK`, but because of the evening's war between four servers. */
  FOUR_SERVERS_LOCK: 802048,
  /** Hour in the evening at which the temple of the day closes. Each day another temple is open for fights. */
  TEMPLE_CLOSES: 713014,
  /** Matches of the god-of-war contest in a day after which the player must confirm each further match. */
  MANY_MATCHES: 100199,
  CRUSADE_CALL_PAUSE: 503019,
  /** Seconds before a legion can change again how its members get positions: by appointment or by contest. */
  JOB_SYSTEM_PAUSE: 601009,
  CRUSADES_A_DAY: 601011,
  /** Specialties that a city can have, as "item:count". A larger city offers more of its specialty. */
  SPECIALTIES: 601033,
  /** Exchanges that computer players offer in the chat: "offered=asked,…". */
  EXCHANGES: 601034,
  CRUSADES_SHOWN: 601012,
  /**
   * Prices for replacing the legion missions that a player is offered. The price rises with each replacement on the
   * same day.
   */
  MISSION_RESET_PRICES: 915035,
  /** Seconds for which a city is reserved for a crusade (a planned attack by the members of one legion). */
  CRUSADE_SECONDS: 601014,
  /** Seconds for which a crusade can fight. */
  CRUSADE_BATTLE_SECONDS: 601015,
  BOSS_RANKING_PLACES: 601032,
  BOSSES_A_DAY: 601025,
  COUNTERATTACK_HOURS: 915014,
  /** Possible rewards for an attack on a legendary hero. */
  LEGEND_REWARDS: 108054,
  /** Heroes that the windows of the server missions show. */
  CHAPTER_HEROES: 915028,
  /** Titles of the pages in the server missions' window: "City,Legion,Palace,Throne". */
  MISSION_TABS: 915029,
  /** Number of cities that players must hold before the computer players start their counterattack. */
  COUNTERATTACK_CITIES: 915017,
  ONE_DRAW: 601018,
  TEN_DRAWS: 601020,
  /** Levies of a legion: the seconds in which a city produces its stated yield. */
  BASE_HOUR: 601101,
  /** Levies of a legion: the least seconds between two levies. */
  LOW_HOUR: 601102,
  /** Levies of a legion: the seconds after which a city's yield stops growing. */
  MAX_HOUR: 601103,
  /** Seconds before a legion can choose another main city. */
  MAIN_CITY_PAUSE: 915023,
  /** The player must confirm an attack on a city that is more than this many levels above his own level. */
  CITY_LEVELS_ABOVE: 930026,
  SENIOR_ITEM_PRICE: 701022,
  WISH_TOTALS: 701052,
  GOD_SSS_PERIOD: 701058,
  SENIOR_SS_STEPS: 701065,
  SENIOR_SSS_STEPS: 701074,
  /** Rewards for a victory in the arena. */
  ARENA_SPOILS: 701056,
  /** Rank that the player needs in his present league of the arena to reach the next league. */
  RISE_PLACE: 701061,
  /** Player levels that are needed for the second and all later leagues of the arena. */
  RISE_LEVELS: 701062,
  /** Number of rows in a temple's ranking. */
  TEMPLE_ROWS: 701066,
  LIMITED_SS_PERIOD: 701077,
  LIMITED_SSS_PERIOD: 701079,
  TROOPS_A_PERIOD: 701085,
  TROOPS_SS_PERIOD: 701087,
  SENIOR_TROOPS_S_PERIOD: 701088,
  SENIOR_TROOPS_SSS_PERIOD: 701090,
  /** A building can be completed for free when this many seconds remain. */
  FREE_BUILDING_SECONDS: 702002,
  FREE_RESEARCH_SECONDS: 702004,
  GOD_ITEM_PRICE: 702005,
  TROOPS_GIFT: 702009,
  SENIOR_TROOPS_DRAW: 702010,
  SENIOR_TROOPS_TEN_DRAWS: 702011,
  SENIOR_TROOPS_GIFT: 702012,
  SEASON_DRAW: 713036,
  SEASON_TEN_DRAWS: 713037,
  SEASON_SS_STEPS: 713038,
  MONSTER_STAMINA: 801005,
  METRES_PER_PIXEL: 801016,
  SECONDS_PER_STAMINA: 801006,
  LIMIT_ARENA_REST: 930051,
  /** Points per second for the players who hold the first, second and third place in the limited-time arena. */
  LIMIT_ARENA_RATES: 930052,
  LIMIT_ARENA_ROWS: 930059,
  LIMIT_ARENA_TRIP: 930066,
  MOST_HUNT_POWER: 915001,
  CRITICAL_SWEEPS: 915066,
  SECONDS_PER_HUNT_POWER: 915003,
  MOST_COLLECTIONS: 801007,
  MOST_FIELD_TEAMS: 801010,
  FIELD_REFILLS: 801042,
  KING_WAR_PHASES: 802003,
  GRAIL_NOTICE: 802010,
  KING_WAR_TEAMS: 802001,
  KILLS_MARKED: 802033,
  HUNT_RESERVED: 907006,
  HUNT_LASTS: 907005,
  HUNT_REFRESHES: 907003,
  HUNT_RATES: 907010,
  HUNT_REWARD_RATE: 905005,
  /**
   * Journey to the west: security in per cent that a passed chapter needs. Heroes who guard the chapter raise its
   * security. Below this value, the chapter strengthens the enemies of later chapters; above it, it weakens them.
   */
  WEST_SECURITY: 930013,
  WEST_BUFF_PRICES: 920001,
  WEST_RANKS: 920012,
  /**
   * Player level that unlocks each team in the tower, and the condition that the heroes of this team must meet:
   * "level_condition,…".
   */
  TOWER_TEAMS: 713027,
  TOWER_RANKS: 713028,
  KING_WAR_COLOURS: 802006,
  /** Colours of the start areas in the war of four servers: "areaId:…:colour,…". */
  FOUR_SERVERS_COLOURS: 1022074,
  /**
   * Flags of the four servers that play against each other in a season, by the number of their start area. The last
   * flag marks the player's own server.
   */
  SERVER_FLAGS: 1022077,
  WAR_GRAILS: 802009,
  WAR_CHESTS: 802037,
  HERO_SHOW_SECONDS: 802028,
  KING_WAR_SPEED: 802020,
  CLOUD_LIFTED: 802025,
  PRESS_ON_CELL: 802032,
  FLAGS_PER_PLOT: 930061,
  PLOT_OF_AREA: 802049,
  /** The hour on Sunday at which the servers are ranked by the worth of their plots of land on the field map. */
  PLOT_RANKING_HOUR: 801057,
  /** Seconds between two contests for the same kind of court position. */
  CONTEST_PAUSE: 802018,
  LONGEST_CITY_BONUS: 802052,
  COLLECT_ALL_FROM_CITY: 802054,
  /** Seconds before a player can join a legion again, by how often he has left one. */
  LEGION_EXIT_PAUSES: 915008,
  LEAST_LEGION_MEMBERSHIP: 915009,
  /** Flag of the garrisons in cities without an owner. */
  NPC_FLAG: 915013,
  JOB_CHANGE_PRICES: 915052,
  QUALITY_STARS: 930028,
  /**
   * Week and month cards (paid subscriptions) can be bought again when at most this many days of the old one remain.
   */
  CARD_RENEWAL: 930030,
  EXCHANGE_STARS: 930034,
  EXCHANGE_PLACE_PRICES: 930035,
  EXCHANGE_PRICES: 930036,
  EXCHANGE_REST: 930037,
  /**
   * A step of resonance (a bonus for a whole suit of equipment) needs a sum of the levels of all equipment slots: this
   * number multiplied by the step's level.
   */
  RESONANCE_FACTOR: 930053,
  /** The highest level of an equipment slot is this number multiplied by the player's level. */
  LEVELS_PER_PLAYER_LEVEL: 930054,
  LONGEST_ANSWER: 930016,
  /** Shops in which discount cards apply, with the price in per cent of the usual price: "shop:percent,…". */
  SHOPS_FOR_CARDS: 100165,
  FIRST_GIFT_IN_REVIEW: 930001,
  REVIEW_GIFT: 930071,
  FOLLOW_GIFT: 930011,
  BOUND_PHONE_GIFT: 930012,
  BOUND_PHONE_GIFT_OF_CORVAK: 930047,
  FIELD_FLAGS: 1022022,
  /**
   * The bonus of each day before a season (a period in which four servers play against each other): "1_buff,2_buff,…".
   */
  BONUS_OF_DAY: 1022024,
  /**
   * First of several consecutive settings: the target values of the missions that all four servers of a season work for
   * together.
   */
  SEASON_GOALS: 1022029,
  /** Counters that each mission of `SEASON_GOALS` adds up: "type,type;…". */
  SEASON_GOAL_TYPES: 1022053,
  /** Ids of resources that legions cannot levy outside of seasons. */
  NOT_LEVIED: 1022071,
  MOST_RANK_SWEEPS: 100160,
  RANK_RESETS: 100162,
  /** Reward chests for reaching a stage of the expedition: "stage|reward,…". */
  VALOUR_BOXES: 100196,
  /**
   * Number of expedition stages that the player can sweep at once (win again without a battle), by his level:
   * "level,stages|…".
   */
  VALOUR_SWEEPS: 108044,
  /** The first entry of `VALOUR_SWEEPS` as two settings: the player's level and the number of stages. */
  VALOUR_SWEEPS_FROM: 908001,
  VALOUR_STAGES_SWEPT: 908002,
  VALOUR_RESETS: 908003,
  /** The highest factor of the peak duel's daily reward. */
  DFREWARD_PER: 901050,
  POWER_CUT_PER_HELPER: 906001,
  MAIL_TITLE_LENGTH: 1001002,
  MAIL_TEXT_LENGTH: 1001003,
  CHAT_LENGTH: 1002001,
  CHAT_PAUSE: 1002006,
  /**
   * Seconds after a claim of the rewards of automatic troop groups during which the red dot for new rewards stays
   * hidden.
   */
  CITY_CLAIM_PAUSE: 1007006,
  FIELD_CLAIM_PAUSE: 1007008,
  /**
   * Escorts (carts with goods that players send and others can raid): carts that a player can send a day, raids a day,
   * and how often one cart can be raided.
   */
  ESCORT_LIMITS: 1128001,
  ESCORT_REFRESH: 1128002,
  /** Factors of an escort's reward, by the number of the player's carts of today that are still on the road. */
  ESCORT_RATES: 1128006,
  /** Hours in which carts bring double rewards: "12-14,20-22". */
  ESCORT_DOUBLE_HOURS: 1128007,
  /** Additional speed of teams that pursue a cart, in ten-thousandths. */
  ESCORT_CHASE: 1128009,
  /** Gold price of the best cart, by the quality of the present one. */
  ESCORT_BEST: 1128010,
  SYSTEM_CART_POWER: 1128011,
  AUCTION_WEEKEND_BONUS: 100147,
  AUCTION_PREVIEW: 100148,
  AUCTION_SHARE: 100150,
  AUCTION_SHARE_HEADS: 100156,
  AUCTION_SHARE_BASE: 100157,
  COMMANDERS_A_DAY: 909006,
  BOSS_REVIVAL_PAUSE: 912004,
  BOSS_REVIVAL_PRICES: 912005,
  BOSS_APPROACH: 912008,
  BOSS_FALL: 912012,
  FATIGUE_PER_WIN: 930062,
  FATIGUE_SPANS: 930063,
  HOLDER_BONUS: 930064,
  LONGEST_AUTO_MARCH: 1007001,
  LONGEST_AUTO_WAR: 1007002,
  LONGER_AUTO_MARCH_WITH_CARD: 1007003,
  LONGER_AUTO_WAR_WITH_CARD: 1007004,
});
