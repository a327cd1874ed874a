import type { TableIds } from './TableRows';

/** A number of a setting that stands under its name below, so that it cannot be taken for a text. */
type NamedSetting = number & { readonly kind: 'setting' };

/** A setting of the table GameConfig. A number without a row does not compile. */
export type SettingId = Exclude<TableIds['GAMECONFIG'], TableIds['LANGUAGE']> | NamedSetting;

const named = <Name extends string>(ids: Record<Name, TableIds['GAMECONFIG']>) =>
  ids as Readonly<Record<Name, NamedSetting>>;

/** The settings that several files use, and those whose number is a text too. Other settings stand in the file that uses them. */
export const Setting = named({
  /** The level from which the war drum costs nothing. */
  DRUM_FREE_FROM: 100164,
  SCORE_RESETS: 713001,
  SCORE_RESET_PRICES: 713002,
  SCORE_SWIPE: 713003,
  DRUM_PACK: 713031,
  DRUM_STAR_PACK_UNTIL: 713032,
  DRUM_STAR_PACK: 713033,
  UNIVERSAL_SPIRITS: 713039,
  /** Seconds for which a post of the court cannot change again. */
  POST_LOCKED: 802013,
  FAVOURS_A_DAY: 506007,
  /** How many missions a day the king may pay twice. */
  DOUBLED_MISSIONS: 802041,
  MOST_FAVOURS: 506014,
  /** Hours between which nobody takes or leaves an office: "from,until". */
  OFFICES_REST: 506009,
  /** The buff that helps a new officer to defend his post. */
  OFFICE_BUFF: 506010,
  /** Seconds after which the pay of an office can be collected. */
  PAY_DAY: 506011,
  FAVOURED_CITIES: 506012,
  /** What officers get each minute in a city of their own legion. */
  LEGION_PAY: 506017,
  /** Seconds that teams rest after a victory and after a defeat, and how much of it may be left when they fight again. */
  OFFICE_BREAKS: 802051,
  COURT_TIPS: 930031,
  EMPTY_POSTS: 802023,
  /** Those who speak in each row of the hall, for how long, and the pause after it. */
  COURT_TALK: 930032,
  COURT_WALK: 506015,
  COURT_NEWS: 506016,
  /** Seconds between the opening of the king's treasure and its collection, and how long that lasts. */
  TREASURE_NOTICE: 915057,
  TREASURE_LASTS: 915061,
  /** What each search for a better treasure costs, and each for another place. */
  TREASURE_SEARCHES: 915059,
  TREASURE_MOVES: 915058,
  /** Colour, width and height of the frames around places of treasures: others, and the chosen one. */
  TREASURE_FRAMES: 915062,
  BOSS_TREASURE_NOTICE: 918010,
  BOSS_TREASURE_LASTS: 918011,
  BOSS_COMES: 918009,
  /** Seconds of the blows in an attack on the world boss, and how many attackers are drawn. */
  BOSS_BLOWS: 912011,
  BOSS_ATTACKERS: 912010,
  /** Gold for each buff against him. */
  BOSS_BUFF_PRICES: 912006,
  /** Seconds before his first hour until which the box of the server's first day waits. */
  BOSS_FIRST_BOX: 912026,
  BARRED_BEFORE_BOSS: 915064,
  /** What one gold is worth of silver; the resources after it follow. */
  SILVER_PER_GOLD: 100104,
  SECONDS_PER_GOLD: 100109,
  RECRUIT_CANDIDATES: 100207,
  GOLD_PER_SWEEP: 100403,
  /** Gold for each card that is turned after the free ones. */
  CARD_PRICES: 105004,
  /** That of lords and heroes whose own is not known. */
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
  /** "id:function:title,…": what is told of a hero. */
  HERO_SECTIONS: 915084,
  /** Seconds after which the next record of an event comes into view. */
  RECORDS_ROLL_EVERY: 930005,
  WHEEL_PRICE: 108003,
  /** How many are free, and how many more are sold. */
  CALL_CHALLENGES: 108032,
  CALL_CHALLENGE_PRICE: 108033,
  WHEEL_PRICE_OF_TEN: 108004,
  WHEEL_LUCK: 108005,
  WHEEL_FULL_LUCK: 108006,
  TIME_CUTS: 108040,
  LEVELS_WITH_TASKS_ORDER: 1022073,
  LEVELS_WITH_ORDER: 108019,
  MISSED_FESTIVAL_DAY_PRICE: 930009,
  /** A day of a limited sign-in, in gold. */
  MISSED_DAY_PRICE: 108012,
  LEVELS_FOR_GOLD: 108017,
  TASKS_ORDER_LEVELS_FOR_GOLD: 108048,
  TASKS_ORDER_LEVEL_PRICES: 108047,
  LEVEL_PRICES: 108038,
  DIG_COST: 920014,
  /** For players who come back: the least payment, the days and the gift, and when this is on. */
  RETURN_PAYMENT: 930067,
  RETURN_DAYS: 930069,
  RETURN_WINDOW: 930070,
  QUIZ_ANSWER_TIME: 100186,
  SURVEY_REWARD: 108045,
  WINDS: 1127008,
  /** Pixels around the true aim, a step, and milliseconds between steps. */
  ARCHERY_TREMOR: 1127002,
  ARCHERY_TREMOR_STEP: 1127006,
  ARCHERY_TREMOR_TICK: 1127007,
  ARCHERY_DRAW: 1127004,
  ARCHERY_PULL: 1127005,
  ARCHERY_MOVEMENTS: 1127009,
  ARCHERY_DISTANCES: 1127010,
  ARCHERY_RINGS: 1127011,
  /** How far the bow can be moved: left, up, right, down. */
  ARCHERY_ROOM: 1127013,
  ARCHERY_SWEEP: 1127014,
  ARCHERY_RADIUS: 1127015,
  GREAT_PASS_WITHOUT_CHOICE: 920004,
  DAILY_GIFT_FROM: 915034,
  GET_BACK_PRICE: 1019002,
  /** Seconds from the middle of the arena to its edge. */
  QUIZ_WALK: 100192,
  QUIZ_CLOSING: 100193,
  QUIZ_PAUSE: 100187,
  QUIZ_QUESTIONS: 100189,
  QUIZ_PLACES: 100191,
  SECOND_LINE_OF_DAYS: 915089,
  /** "activity's kind:background:hero:banner,…" */
  ACTIVITY_PICTURES: 108042,
  UNION_RESET_PRICE: 208001,
  /** Bonuses for all, with the plans that give them. */
  BONUSES: 100115,
  HELP_MERIT: 100143,
  /** "1:2:3": signs of flags that every legion may fly. */
  LEGION_SIGNS: 100120,
  /** "background:colour,…" */
  LEGION_FLAGS: 100135,
  REVIVE_ITEM: 503010,
  /** Groups that fill a city; more of them earn less. */
  CITY_CROWD: 503023,
  AUTO_SLOT_PRICES: 1007016,
  MOST_CITY_REWARDS: 1007009,
  MOST_FIELD_REWARDS: 1007007,
  /** Seconds between two calls of a legion to a war. */
  ASSEMBLY_PAUSE: 503019,
  /** With 503021, the minutes for which the food of an automatic city war lasts. */
  FOOD_SPAN: 503022,
  REVIVAL_PRICES: 503011,
  FIRST_SHOP_RESET: 701014,
  SECOND_SHOP_RESET: 701015,
  THIRD_SHOP_RESET: 701016,
  /** The player's level from which he may declare wars. */
  WAR_FROM_LEVEL: 503001,
  /** Seconds without an attacker after which a war is lost. */
  WAR_LOST_AFTER: 503002,
  /** Seconds for which attackers may come and go in a war. */
  WAR_OPEN: 503006,
  /** Rows of the ranking of a city's defenders. */
  DEFENDERS_SHOWN: 501004,
  /** What a group earns by beating another in a war for a city. */
  DUEL_REWARD: 503012,
  /** So many seconds before the land attacks a city it counts as attacked. */
  NPC_ATTACK_NOTICE: 503014,
  /** Cities to which a legion may be called at once. */
  MOST_RALLIED: 100126,
  WARNING_SECONDS: 801021,
  /** Seconds for which a city is left in peace after a war: "grade 1:grade 2:…" */
  PROTECTION_BY_GRADE: 503017,
  /** Seconds between a declaration and its war; also the notice before a truce. */
  WAR_NOTICE: 503016,
  /** The hours between which cities rest every night. */
  TRUCE_BEGINS: 501002,
  TRUCE_ENDS: 501003,
  /** Around the wars of an evening other deeds rest: how long before, how long in all. */
  THRONE_LOCK: 802029,
  FOUR_SERVERS_LOCK: 802048,
  /** The hour at which the temple of the day closes. */
  TEMPLE_CLOSES: 713014,
  /** So many matches of the god of war are enough for a day. */
  MANY_MATCHES: 100199,
  CRUSADE_CALL_PAUSE: 503019,
  /** Seconds before a legion may give its posts in another way again. */
  JOB_SYSTEM_PAUSE: 601009,
  CRUSADES_A_DAY: 601011,
  /** What cities may be known for; a larger one offers more of it. */
  SPECIALTIES: 601033,
  /** What lords offer in the chat, and what they ask for it. */
  EXCHANGES: 601034,
  CRUSADES_SHOWN: 601012,
  /** What another offer of missions costs, by how many were asked for today. */
  MISSION_RESET_PRICES: 915035,
  /** For so long a crusade holds its city, and for so long it fights. */
  CRUSADE_SECONDS: 601014,
  CRUSADE_BATTLE_SECONDS: 601015,
  BOSS_RANKING_PLACES: 601032,
  BOSSES_A_DAY: 601025,
  COUNTERATTACK_HOURS: 915014,
  /** What strikes at heroes of legend may bring. */
  LEGEND_REWARDS: 108054,
  /** Those whom the server missions show. */
  CHAPTER_HEROES: 915028,
  /** Names of what the server missions lead to; the last is the throne. */
  MISSION_TABS: 915029,
  /** So many cities must be held before the land strikes back. */
  COUNTERATTACK_CITIES: 915017,
  ONE_DRAW: 601018,
  TEN_DRAWS: 601020,
  /** Seconds to which the amounts of a levy refer, between two levies, and the most that gathers. */
  BASE_HOUR: 601101,
  LOW_HOUR: 601102,
  MAX_HOUR: 601103,
  /** Seconds before a legion may choose another main city. */
  MAIN_CITY_PAUSE: 915023,
  /** Cities so many levels above the player's are worth a question. */
  CITY_LEVELS_ABOVE: 930026,
  SENIOR_ITEM_PRICE: 701022,
  WISH_TOTALS: 701052,
  GOD_SSS_PERIOD: 701058,
  SENIOR_SS_STEPS: 701065,
  SENIOR_SSS_STEPS: 701074,
  /** What a victory in the arena brings. */
  ARENA_SPOILS: 701056,
  /** The place that lets a lord move up a stage of the arena, and the levels of those stages from the second on. */
  RISE_PLACE: 701061,
  RISE_LEVELS: 701062,
  /** Rows of a temple's ranking. */
  TEMPLE_ROWS: 701066,
  LIMITED_SS_PERIOD: 701077,
  LIMITED_SSS_PERIOD: 701079,
  TROOPS_A_PERIOD: 701085,
  TROOPS_SS_PERIOD: 701087,
  SENIOR_TROOPS_S_PERIOD: 701088,
  SENIOR_TROOPS_SSS_PERIOD: 701090,
  /** Seconds of building for which nobody pays. */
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
  /** Points per second of each ring. */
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
  /** How safe guarded chapters have to be, in per cent. */
  WEST_SECURITY: 930013,
  WEST_BUFF_PRICES: 920001,
  WEST_RANKS: 920012,
  /** "level_condition,…" of the player's teams. */
  TOWER_TEAMS: 713027,
  TOWER_RANKS: 713028,
  KING_WAR_COLOURS: 802006,
  /** Of the servers by their start areas; the last one is the player's own. */
  SERVER_FLAGS: 1022077,
  WAR_GRAILS: 802009,
  WAR_CHESTS: 802037,
  HERO_SHOW_SECONDS: 802028,
  KING_WAR_SPEED: 802020,
  CLOUD_LIFTED: 802025,
  PRESS_ON_CELL: 802032,
  FLAGS_PER_PLOT: 930061,
  PLOT_OF_AREA: 802049,
  /** Of Sunday, when the plots are ranked. */
  PLOT_RANKING_HOUR: 801057,
  /** Seconds between two contests for the same kind of post. */
  CONTEST_PAUSE: 802018,
  LONGEST_CITY_BONUS: 802052,
  COLLECT_ALL_FROM_CITY: 802054,
  /** Seconds by how often a player has left a legion. */
  LEGION_EXIT_PAUSES: 915008,
  LEAST_LEGION_MEMBERSHIP: 915009,
  /** Of the garrison that stands in cities which nobody holds. */
  NPC_FLAG: 915013,
  JOB_CHANGE_PRICES: 915052,
  QUALITY_STARS: 930028,
  /** Days that a week card and a month card may have left when they are bought again. */
  CARD_RENEWAL: 930030,
  EXCHANGE_STARS: 930034,
  EXCHANGE_PLACE_PRICES: 930035,
  EXCHANGE_PRICES: 930036,
  EXCHANGE_REST: 930037,
  /** Levels of all places together for each step of resonance. */
  RESONANCE_FACTOR: 930053,
  /** Levels of a place of equipment for each level of the player. */
  LEVELS_PER_PLAYER_LEVEL: 930054,
  LONGEST_ANSWER: 930016,
  /** Where discount cards count, "shop:percent,…". */
  SHOPS_FOR_CARDS: 100165,
  FIRST_GIFT_IN_REVIEW: 930001,
  REVIEW_GIFT: 930071,
  FOLLOW_GIFT: 930011,
  BOUND_PHONE_GIFT: 930012,
  BOUND_PHONE_GIFT_OF_CORVAK: 930047,
  FIELD_FLAGS: 1022022,
  /** The bonus of each day before a season: "1_buff,2_buff,…". */
  BONUS_OF_DAY: 1022024,
  /** Goals of all four servers: the first, then the others; and what each counts, "type,type;…". */
  SEASON_GOALS: 1022029,
  SEASON_GOAL_TYPES: 1022053,
  /** Items that legions do not levy outside seasons. */
  NOT_LEVIED: 1022071,
  MOST_RANK_SWEEPS: 100160,
  RANK_RESETS: 100162,
  /** "stage|reward,…" */
  VALOUR_BOXES: 100196,
  /** "level,stages|…": how many stages can be swept in one go. */
  VALOUR_SWEEPS: 108044,
  /** The first of these steps, for those who plan sweeps: from which level on, and how many stages. */
  VALOUR_SWEEPS_FROM: 908001,
  VALOUR_STAGES_SWEPT: 908002,
  VALOUR_RESETS: 908003,
  /** The highest rate of the peak duel's daily reward. */
  DFREWARD_PER: 901050,
  POWER_CUT_PER_HELPER: 906001,
  MAIL_TITLE_LENGTH: 1001002,
  MAIL_TEXT_LENGTH: 1001003,
  CHAT_LENGTH: 1002001,
  CHAT_PAUSE: 1002006,
  /** Seconds for which a claim keeps the red dot away. */
  CITY_CLAIM_PAUSE: 1007006,
  FIELD_CLAIM_PAUSE: 1007008,
  /** Escorts and raids of a day, and how often one cart can be raided. */
  ESCORT_LIMITS: 1128001,
  ESCORT_REFRESH: 1128002,
  /** Factors of the reward by how many carts of today are on the road. */
  ESCORT_RATES: 1128006,
  /** "12-14,20-22": hours in which carts bring twice as much. */
  ESCORT_DOUBLE_HOURS: 1128007,
  /** How much faster teams are that go for a cart, per 10000. */
  ESCORT_CHASE: 1128009,
  /** By quality. */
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
