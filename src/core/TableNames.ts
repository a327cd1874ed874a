/** The tables by the names that code uses; the value is the table's file name. */
export class TableNames {
  /**
   * The value is the table's key in `TemplateReader.value`, and `initTemplate` also builds the
   * path from it: 'Achieve' is read from data/Achieve.json. The key is case-sensitive, so a value
   * may change only together with its file. `readonly` keeps the literal type, by which
   * `TableFile` checks the name at compile time. `TemplateReader` extends this class, so a new
   * constant must not take the name of one of its static members.
   */
  static readonly ACHIEVE = 'Achieve';
  static readonly ACTIVITY_DEFINE = 'ActivityDefine';
  static readonly ACTIVITY_NOW = 'ActivityNow';
  static readonly ACTIVITY_PLAN = 'ActivityPlan';
  static readonly ActivityGP = 'ActivityGP';
  static readonly ARENAREWARD = 'ArenaReward';
  /**
   * `getTemplateByRewardType` gives this name for `COST_TYPE_ARMY`. Skills of troops are a reward
   * type of their own and lead to `ARMYSKILL`.
   */
  static readonly ARMY = 'Army';
  static readonly ARMY_ADDITION = 'ArmyAddition';
  static readonly ARMY_ADDITIONGM = 'ArmyAdditionGM';
  static readonly ARMY_WAKE = 'ArmyWake';
  static readonly ARMYLV = 'ArmyLv';
  static readonly ARMYREFRESH = 'ArmyRefresh';
  /**
   * Belongs to reward type 11, which `getTemplateByRewardType` compares with a constant of its own
   * file and not with one from `GameDataConfig`.
   */
  static readonly ARMYSKILL = 'ArmySkill';
  static readonly ARMYSTAR = 'ArmyStar';
  static readonly ARROWAWARD = 'ArrowAward';
  static readonly AUCTION = 'Auction';
  static readonly AUCTION_THINGS = 'AuctionThings';
  static readonly AUDIO = 'Audio';
  static readonly BASEDATA = 'BaseData';
  static readonly BATTLE_FAIL_GUIDE = 'BattleFailGuide';
  static readonly BATTLE_KILL_REWARD = 'BattleKillReward';
  static readonly BATTLE_WORDS = 'BattleWords';
  static readonly BATTLEMAP = 'BattleMap';
  static readonly BOSS = 'Boss';
  static readonly BOSSDAMAGE = 'BossDamage';
  static readonly BUBBLE = 'Bubble';
  static readonly BUFF = 'Buff';
  static readonly BUILD = 'Building';
  /**
   * `getBuildLevelById` groups these rows by `bid` and then compares `lv` strictly with the level
   * as a number. The level may therefore be passed as "5", but the column itself has to hold
   * numbers.
   */
  static readonly BUILD_LEVEL = 'BuildingLevel';
  /**
   * The value has no "Building" in it, unlike those of the neighbouring constants. `getMapConfig`
   * uses the place directly as the row key.
   */
  static readonly BUILD_MAP_CONFIG = 'MapConfig';
  static readonly BUILD_NUM = 'BuildingNum';
  /**
   * The second word is lower case in the file name as well. A lookup of 'BuildingBoom' would find
   * no table.
   */
  static readonly BUILDING_BOOM = 'Buildingboom';
  static readonly BUTTON = 'Button';
  static readonly CALENDAR = 'Calendar';
  static readonly CBUFF = 'CBuff';
  static readonly CHAT_LINK = 'ChatLink';
  static readonly CHOOSE_BOX = 'ChooseBox';
  static readonly CITY = 'City';
  static readonly CITY_REWARDS = 'CityRewards';
  static readonly CITYATKNPC = 'CityAtkNpc';
  static readonly CITYOFFICER = 'CityOfficer';
  /**
   * To find the next level, `getCityOfficerLevelNextTemplateById` takes the first row whose `id`
   * is greater than the current one. This relies on ascending rows: with ids 1, 2 and 5, level 2
   * gives the row 5, and level 5 gives undefined.
   */
  static readonly CITYOFFICERLEVEL = 'CityOfficerLevel';
  static readonly CONTRAST = 'Contrast';
  /**
   * Stands for two files. `formatTemplate` replaces it with `CONVERSATION_B` if `guideType` is 2
   * and with `CONVERSATION_A` for any other value, so callers should normally pass this name.
   */
  static readonly CONVERSATION = 'Conversation';
  /**
   * Passing a variant's name directly skips the choice by `guideType`, because `formatTemplate`
   * returns names that are not keys of `VARIANTS` unchanged.
   */
  static readonly CONVERSATION_A = 'Conversation_A';
  static readonly CONVERSATION_B = 'Conversation_B';
  /**
   * Like the next two values, this one has a lower-case second word, and lookups need exactly that
   * spelling.
   */
  static readonly COUPLE_AIM = 'Coupleaim';
  static readonly COUPLE_HERO = 'Couplehero';
  static readonly COUPLE_REWARDS = 'Couplerewards';
  static readonly CROSS_CARTOON = 'Crosscartoon';
  static readonly CROSSS_ACHIEVE = 'CrossAchieve';
  static readonly CROSSS_MISSION = 'CrossMission';
  static readonly CROSSS_RANK = 'CrossRank';
  static readonly CROSSSERVICESHOP = 'CrossServiceShop';
  static readonly DIAOCHA = 'DiaoCha';
  static readonly DILIGENCE = 'Diligence';
  static readonly DILIGENCETYPE = 'DiligenceType';
  /**
   * `initBadWord` reads the field `txt` of these rows when a text is first checked and keeps the
   * result in `badValW`. An update has to clear that field, otherwise the old words would stay in
   * force.
   */
  static readonly DIRTY_WORDS = 'DirtyWords';
  /**
   * Its words go into the same `BadWords` object as those of `DIRTY_WORDS`, but are added after
   * them and with `true` as the second argument. Moving a word between the two tables can
   * therefore change how it is matched.
   */
  static readonly DIRTY_WORDS_2 = 'DirtyWords2';
  static readonly DRAGON_ATK_RAWARD = 'DragonAtkReward';
  static readonly DRAGON_INVASION = 'DragonInvasion';
  /**
   * `getDropFromById` skips rows whose `funid` is -1 and groups the others by `from`. It turns
   * `pl_param` into `dropData`: "id:5,tab:2" gives id "5" and tab "2", both as texts. A pair
   * without a colon, or with nothing before it, is dropped.
   */
  static readonly DROPFROM = 'DropFrom';
  static readonly DYNASTY_AWARD = 'DynastyAward';
  static readonly EFFECT = 'Effect';
  static readonly EQUIPPOSITION = 'EquipPosition';
  static readonly EQUIPRELATION = 'EquipRelation';
  static readonly EQUIPRULE = 'EquipRule';
  static readonly EQUIPSUIT = 'EquipSuit';
  static readonly EVENT = 'Event';
  static readonly EXPRESS = 'Express';
  static readonly EXPRESS_REWARD = 'Expressreward';
  static readonly FACTION_BOSS = 'FactionBoss';
  static readonly FACTION_COLLECTION = 'FactionCollection';
  static readonly FACTION_CRUSADE = 'FactionCrusade';
  static readonly FACTION_FAME = 'FactionFame';
  static readonly FACTION_FB = 'FactionFB';
  static readonly FACTION_JOB = 'FactionJob';
  static readonly FACTION_KILL_REWARD = 'FactionKillReward';
  static readonly FACTION_LV = 'FactionLv';
  static readonly FACTION_PERSON_MISSION = 'FactionPersonMission';
  static readonly FACTION_PRESTIGE_REWARD = 'FactionPrestigeReward';
  static readonly FACTION_RACE = 'FactionRace';
  static readonly FACTION_SKILL = 'FactionSkill';
  /**
   * The row key is 100 * skill + level, so skill 3 at level 12 is row 312. Levels have to stay
   * below 100: skill 3 at level 100 would have the same key as skill 4 at level 0.
   */
  static readonly FACTION_SKILL_LV = 'FactionSkillLv';
  static readonly FACTION_TASK = 'FactionTask';
  static readonly FACTION_TYPE = 'FactionType';
  static readonly FB_CLASSIC_CHAPTER = 'FBClassicChapter';
  static readonly FB_CLASSIC_SECTION = 'FBClassicSection';
  static readonly FB_DIANFENG = 'FBDianFeng';
  static readonly FB_DIANFENG_REWARDS = 'FBDianFengRewards';
  static readonly FB_DRUM = 'FBDrum';
  static readonly FB_DRUM_MAP = 'FBDrumMap';
  static readonly FB_HEROCHAPTER = 'FBHeroChapter';
  static readonly FB_HEROCINST = 'FBHeroInst';
  static readonly FB_HUNTER_REWARDS = 'FBHunterRewards';
  static readonly FB_INTERIOR = 'FBInterior';
  static readonly FB_LIST = 'FBList';
  static readonly FB_SHILIAN = 'FBShilian';
  static readonly FB_TEAM_WORD = 'FBTeamWork';
  static readonly FB_WEST = 'FBWest';
  static readonly FB_WEST_LIST = 'FBWestList';
  static readonly FB_WEST_REWARDS = 'FBWestStarRewards';
  static readonly FB_YUANZHENG = 'FBYuanZheng';
  /**
   * Resolved to `FBCITY_A` or `FBCITY_B` by `formatTemplate`. `FBCITYHERO` has no variants and is
   * read under its own name.
   */
  static readonly FBCITY = 'FBCity';
  static readonly FBCITY_A = 'FBCity_A';
  static readonly FBCITY_B = 'FBCity_B';
  static readonly FBCITYHERO = 'FBCityHero';
  static readonly FBHUNTER = 'FBHunter';
  static readonly FBSHILIAN_ELITE = 'FBShilianElite';
  static readonly FBTOWER = 'FBTower';
  static readonly FORMATION = 'Formation';
  /**
   * Another name with two variants. Cached lists are stored under the resolved file name, so the
   * lists of A and B do not mix when `guideType` changes.
   */
  static readonly FUNCTION_LV = 'FunctionLv';
  static readonly FUNCTION_LV_A = 'FunctionLv_A';
  static readonly FUNCTION_LV_B = 'FunctionLv_B';
  static readonly FunctionMission = 'FunctionMission';
  static readonly FunctionMissionType = 'FunctionMissionType';
  /**
   * `getGameConfig` returns the field `data` of a row, or an empty text if the id has no row.
   * Callers that need a number have to convert it and consider the empty case.
   */
  static readonly GAMECONFIG = 'GameConfig';
  static readonly GATHER_HERO = 'GatherHero';
  static readonly GATHER_HERO_TYPE = 'GatherHeroType';
  static readonly GIFT_PLAN_ITEM = 'GiftPlanItem';
  static readonly GIFT_Varn = 'GiftVarn';
  static readonly GOD_RANK = 'GodRank';
  static readonly GOD_RANK_MISSION = 'GodRankMission';
  static readonly GODHERO = 'GodHero';
  /**
   * A key of `VARIANTS`, so it leads to `GUIDE_A` or `GUIDE_B`. `GUIDE_CITYWAR` and `GUIDEMISSION`
   * are not part of that choice.
   */
  static readonly GUIDE = 'Guide';
  static readonly GUIDE_A = 'Guide_A';
  static readonly GUIDE_B = 'Guide_B';
  static readonly GUIDE_CITYWAR = 'GuideCityWar';
  static readonly GUIDEMISSION = 'GuideMission';
  static readonly HBUFF = 'HBuff';
  /**
   * Last step of `getHeadFrameTemplateByMinisterID`: the position's row names an item, and that
   * item's `data` is the key here. If a step finds nothing, the next lookup gets undefined as its
   * id and normally finds no row either.
   */
  static readonly HEAD_FRAME = 'HeadFrame';
  /**
   * Serves two reward types, `COST_TYPE_HERO` and `COST_TYPE_HERO_STAR`. `getHeroTemplateById`
   * returns the shared row itself without a `potential`, but a copy with one, so callers must not
   * rely on being allowed to change the result.
   */
  static readonly HERO = 'Hero';
  static readonly HERO_JOB = 'HeroJob';
  /**
   * The key joins the quality and the hero's id as text, quality first: quality 2 of hero 105 is
   * "2105". The row's five values overwrite those in a copy of the hero's row. If there is no such
   * row, the copy keeps the hero's basic values.
   */
  static readonly HERO_QUALITY = 'HeroQuality';
  static readonly HERO_RECRUIT = 'HeroRecruitItem';
  static readonly HERO_SkIN = 'HeroSkin';
  static readonly HERO_SkIN_RULE = 'HeroSkinRule';
  static readonly HERO_TRANSFER = 'HeroTransfer';
  static readonly HERO_TRANSFER_JOB = 'HeroTransferJob';
  static readonly HERO_UNION = 'HeroUnion';
  static readonly HERO_WAKE = 'HeroWake';
  static readonly HEROLV = 'HeroLv';
  /**
   * Keyed directly by the star, so `getHeroStarById` needs no search and gives undefined for a
   * star without a row.
   */
  static readonly HEROSTAR = 'HeroStar';
  static readonly HEROTALENTLV = 'HeroTalentLv';
  static readonly HEROTRAIN = 'HeroTrain';
  static readonly HEROUPGRADE = 'HeroUpgrade';
  static readonly HEROYUAN = 'HeroYuan';
  /**
   * This value starts with "HL", while those of the map tables below start with "Hl". The two
   * spellings are not interchangeable in a lookup.
   */
  static readonly HLBOSS = 'HLBoss';
  static readonly HLMAPAREA = 'HlMapArea';
  static readonly HLMAPELEMENT = 'HlMapElement';
  static readonly HLMAPFACTIONKINGAREA = 'HlMapFactionKingArea';
  static readonly HLMAPFACTIONKINGELEMENT = 'HlMapFactionKingElement';
  static readonly HLMAPKINGDOMTREASURE = 'HlMapKingdomTreasure';
  static readonly HLMAPRESAREA = 'HlMapResArea';
  static readonly HOME_LV_UP = 'HomeLvUp';
  static readonly HORSE = 'Horse';
  static readonly HORSELV = 'HorseLv';
  static readonly HORSESKILL = 'HorseSkill';
  static readonly HORSESTAR = 'HorseStar';
  /**
   * Other tables are reached through an item's row: its `drop` is the argument for
   * `getDropFromById`, and its `data` can be the id of a head frame.
   */
  static readonly ITEM = 'Item';
  static readonly KING_MISSION = 'KingMission';
  static readonly KING_MISSION_PLAN = 'KingMissionPlan';
  /**
   * `getLanguageById` takes the text from the field `name` and fills places such as {s1}. An
   * unknown id gives an empty text, not an error.
   */
  static readonly LANGUAGE = 'Language';
  static readonly LINEUPRECOMMEND = 'LineupRecommend';
  static readonly LORD = 'Lord';
  static readonly MAIL_TEMPLATE = 'MailTemplate';
  static readonly MATCH_GIFT = 'MatchGift';
  static readonly METHOD = 'Method';
  static readonly METHOD_ITEM = 'MethodItem';
  static readonly MILITARY = 'Military';
  /**
   * The field `item` of a position's row is the id of a row in `ITEM`, through which the head
   * frame is found.
   */
  static readonly MINISTER = 'Minister';
  static readonly MINISTERPOWER = 'MinistePower';
  static readonly MISSION = 'Mission';
  static readonly MISSION_BOX = 'MissionBox';
  static readonly MISSION_CHALLENGE = 'MissionChallenge';
  static readonly MUSICSCORE = 'MusicScore';
  static readonly NOTICE = 'Notice';
  /**
   * The number is part of the file name. A table such as 'OpenRank_4' is separate and has to be
   * requested by its full name.
   */
  static readonly OpenRank_1 = 'OpenRank_1';
  static readonly PANTHEON = 'Pantheon';
  static readonly PAY_DISCOUNT = 'PayDiscount';
  static readonly PAY_GIFT = 'PayGift';
  static readonly PLAYER_SETTING = 'PlayerSetting';
  /**
   * Read before `PROPERTYS` when the attribute maps are built, with `prop` as the key. If both
   * tables list an attribute, the value from this table stays and the conflict is written to the
   * console.
   */
  static readonly PROPERTY = 'Property';
  static readonly PROPERTY_EXT = 'PropertyExt';
  /**
   * Adds attributes under the field `source`, not `prop`. A key that already has a non-empty value
   * from `PROPERTY` is left as it is.
   */
  static readonly PROPERTYS = 'PropertyS';
  static readonly PUBFEEDBACK = 'Pubfeedback';
  /**
   * The row of a battle type holds its prices as a list in `cost`. `getPurchaseCost` turns the
   * list into numbers before it computes the price.
   */
  static readonly PURCHASE = 'Purchase';
  static readonly QUESTIONSANSWERS = 'QuestionsAnswers';
  static readonly RANDOM_NAME = 'RandomName';
  static readonly RANK = 'Rank';
  /**
   * `getRankAward` takes the first row of a type with `rankMin` <= rank <= `rankMax`. With the
   * ranges 1 to 3 and 4 to 10, rank 4 gets the second reward. Where ranges overlap, the earlier
   * row wins, and a rank outside them gives an empty text.
   */
  static readonly RANK_AWARD = 'RankAward';
  /**
   * `getRateBoxItemArray` converts the box to a number and back to text before the lookup, so "07"
   * finds the rows of box 7.
   */
  static readonly RATE_BOX = 'RateBox';
  static readonly RATE_GOD = 'RateGod';
  static readonly RATEPROP = 'RateProp';
  static readonly RateShow = 'RateShow';
  static readonly RECHARGE = 'Recharge';
  static readonly RECHARGE_JUMP = 'RechargeJump';
  static readonly REPUTATION = 'Reputation';
  static readonly SCENESWITCH = 'SceneSwitch';
  static readonly SCOPE = 'Scope';
  static readonly SDK_WELFARE_TITLE = 'SDKWelfareTitle';
  static readonly SERVER_MISSION = 'ServerMission';
  /**
   * Rows are grouped by `type` once and the groups are kept. `getShopByType` hands out the kept
   * list, so sorting it in place would affect later callers. An unknown type gives undefined, not
   * an empty list.
   */
  static readonly SHOP = 'Shop';
  /**
   * Not covered by `getShopByType`, which reads only `SHOP`.
   */
  static readonly SHOP_EX = 'ShopEx';
  static readonly SHOP_TYPE = 'ShopType';
  static readonly SHOP_TYPE_EX = 'ShopTypeEx';
  static readonly SIGN_BOX = 'SignBox';
  static readonly SIGN_DAY = 'SignDay';
  static readonly SKACTION = 'SkAction';
  /**
   * Used for the reward types `COST_TYPE_SKILL` and `COST_TYPE_TSKILLS`, whereas
   * `COST_TYPE_ASKILL` leads to `SKILLS`. The two names differ by one letter but mean different
   * tables.
   */
  static readonly SKILL = 'Skill';
  static readonly SKILLLV = 'SkillLv';
  static readonly SKILLS = 'SkillS';
  static readonly SP_ACTIVITY_PLAN = 'ActivitySP';
  static readonly SPORT_LIST = 'SportList';
  static readonly StarCard = 'StarCard';
  static readonly STONECOMBINE = 'StoneCombine';
  static readonly SUMMONNPC = 'SummonNPC';
  /**
   * `getTechProgress` finds rows by 10000 * `parent` + `lv`, so technology 12 at level 3 is
   * 120003. Levels must stay below 10000, or they would run into the next technology.
   */
  static readonly TECH_PROGRESS = 'TechProgress';
  static readonly TECH_TREE = 'TechTree';
  static readonly TEMPLE_LEVEL = 'TempleLevel';
  static readonly TEMPLE_STONELv = 'TempleStoneLv';
  static readonly TEMPLE_WEAPON = 'TempleWeapon';
  static readonly TEMPLEWEPCL = 'TempleWepCL';
  static readonly TEMPLEWEPCL_UPGRADE = 'TempleWepCLUpgrade';
  static readonly TOWER_FOREVER = 'TowerForever';
  static readonly TOWER_FOREVER_BUFF = 'TowerForeverBuff';
  static readonly TREASURE = 'Treasure';
  /**
   * Depends on the tutorial variant too, so the number of player levels can differ between
   * players.
   */
  static readonly USERLV = 'UserLv';
  static readonly USERLV_A = 'UserLv_A';
  static readonly USERLV_B = 'UserLv_B';
  /**
   * `getTempVertion` returns the first value of this table's first row as text, whatever its
   * column is called, or an empty text if there are no rows.
   */
  static readonly VERSION = 'v';
  static readonly VIP = 'Vip';
  static readonly WISH_BOX = 'WishBox';
  static readonly WORLD_EXP_RATE = 'WorldExpRate';
  /**
   * A constant alone does not make `initTemplate` load a table: the file name must also be in
   * `FILE_DICT` below. The archive functions do not use that list and take the names from the
   * archive's entries.
   */
  static readonly ZHANGU = 'Zhangu';

  /** Files that `initTemplate` reads one by one. */
  static readonly FILE_DICT: readonly string[] = [
    'Achieve',
    'ActivityDefine',
    'ActivityNow',
    'ActivityPlan',
    'ArenaReward',
    'TowerForever',
    'TowerForeverBuff',
    'Army',
    'ArmyLv',
    'ArmyRefresh',
    'ArmySkill',
    'ArmyStar',
    'Auction',
    'AuctionThings',
    'Audio',
    'Awake_1',
    'AwakeRewards_1',
    'BaseData',
    'BattlefieldRank_2',
    'BattlefieldRank',
    'BattleMap',
    'BossDamage',
    'Boss',
    'HLBoss',
    'Bubble',
    'Buff',
    'Buildingboom',
    'Building',
    'Button',
    'BuildingLevel',
    'BuildingNum',
    'ChatLink',
    'ChooseBox',
    'CityAtkGroupRate',
    'CityAtkNpc',
    'CityOfficer',
    'CityOfficerLevel',
    'City',
    'CrossServiceShop',
    'CrossRank',
    'CrossAchieve',
    'CrossMission',
    'CodeRewards',
    'Consume_1',
    'Contrast',
    'Conversation_A',
    'Conversation_B',
    'DiaoCha',
    'Diligence',
    'DiligenceType',
    'DirtyWords2',
    'DropFrom',
    'Effect',
    'EquipRule',
    'EquipRelation',
    'EquipPosition',
    'EquipSuit',
    'Event',
    'FactionBoss',
    'FactionBox',
    'FactionFame',
    'FactionFB',
    'FactionFlag',
    'FactionJob',
    'FactionKillReward',
    'FactionLv',
    'FactionRace',
    'FactionRaceReward',
    'FactionSkill',
    'FactionSkillLv',
    'FactionTask',
    'FactionType',
    'FactionCrusade',
    'FakeRate',
    'FBArmy',
    'FBCity_A',
    'FBCity_B',
    'FBCityHero',
    'FBClassicChapter',
    'FBClassicSection',
    'FBDianFeng',
    'FBDianFengRewards',
    'FBHeroChapter',
    'FBHeroInst',
    'FBHunter',
    'FBHunterRewards',
    'FBList',
    'FBShilian',
    'FBTeamWork',
    'FBTower',
    'FBYuanZheng',
    'FBDrum',
    'FBDrumMap',
    'FBWest',
    'FBWestList',
    'FBWestStarRewards',
    'Formation',
    'FunctionLv_A',
    'FunctionLv_B',
    'Fund',
    'GameConfig',
    'GiftPackage_1',
    'GiftPay_1',
    'GiftPlan',
    'GodRank',
    'GodRankMission',
    'GoodFortune',
    'Guide_A',
    'Guide_B',
    'GuideCityWar',
    'GuideMission',
    'FunctionMission',
    'FunctionMissionType',
    'HeadFrame',
    'HeroChallenge_1',
    'HeroChallenge_2',
    'HeroChallenge_3',
    'HeroUnion',
    'HeroJob',
    'HeroLv',
    'HeroStar',
    'HeroTalentLv',
    'HeroTrain',
    'HeroUpgrade',
    'HeroYuan',
    'HlMapArea',
    'HlMapDefine',
    'HlMapElement',
    'HlMapKingdomTreasure',
    'Horse',
    'HorseLv',
    'HorseSkill',
    'LegionRankMission',
    'LegionRankRewards_1',
    'LegionRankRewards_2',
    'LineupRecommendData',
    'LineupRecommend',
    'Lord',
    'Leitairank',
    'MailTemplate',
    'MapConfig',
    'MissionBox',
    'MissionChallenge',
    'Mission',
    'MonsterAtk',
    'MusicScore',
    'Notice',
    'Online',
    'OpenceleMission',
    'OpenceleShop',
    'OpenRank_1',
    'OpenRankGift_1',
    'OpenService',
    'PayContinuity_1',
    'PayDiscount',
    'PayFirst',
    'PayGift',
    'GiftPlanItem',
    'PayOneTime_1',
    'PayOneTime_2',
    'PayOneTime_3',
    'PayOneTime_4',
    'PayTime_1',
    'PayTime_2',
    'PayTime_3',
    'PayTime_4',
    'Privilege',
    'PropertyExt',
    'Property',
    'PropertyS',
    'Purchase',
    'PushNotice',
    'QuestionsAnswers',
    'RandomName',
    'RankAward',
    'Rank',
    'RateBox',
    'RateCard',
    'RateProp',
    'RateShow',
    'Rebate',
    'Recharge',
    'Recruit_1',
    'Recruit_2',
    'Recruit_3',
    'Recruit_4',
    'Recruit_5',
    'Reputation',
    'ResLoading',
    'SceneSwitch',
    'Shop',
    'ShopType',
    'ShopEx',
    'ShopTypeEx',
    'SignBox',
    'SignDay',
    'Signtime_1',
    'SkAction',
    'SkillLv',
    'SkillLvS',
    'SkillS',
    'SportList',
    'StoleCard',
    'StoneCombine',
    'SummonNPC',
    'Synthesis',
    'TechTree',
    'TempleLevel',
    'TempleStoneLv',
    'TempleWeapon',
    'TempleWepCL',
    'TempleWepCLUpgrade',
    'TimeDirect_1',
    'TimeExchange_1',
    'TimeMission_1',
    'TimeMissionGift_1',
    'TimeShop_1',
    'TimeShop_2',
    'TimeShop_3',
    'TimeShopPay_1',
    'TimeShopPay_2',
    'TimeShopPay_3',
    'Tips',
    'Treasure',
    'Treasurelv',
    'Turntable_1',
    'Turntable_2',
    'UserLv_A',
    'UserLv_B',
    'Vip',
    'WarOrder_1',
    'WarOrderMission_1',
    'WarOrderShop_1',
    'WishBox',
    'WorldExpRate',
    'Zhangu',
    'FBGodRank',
    'Hero',
    'Item',
    'Name',
    'Skill',
    'TechProgress',
    'Language',
    'DirtyWords',
    'HeroSkin',
    'HeroSkinRule',
    'HeroRecruit_1',
    'HeroRecruit_2',
    'HeroRecruit_3',
    'HeroRecruit_4',
    'HeroRecruit_5',
    'HeroRecruitShop_1',
    'HeroRecruitShop_2',
    'HeroRecruitShop_3',
    'HeroRecruitShop_4',
    'HeroRecruitShop_5',
    'FBHeroRecruit_1',
    'FBHeroRecruit_2',
    'FBHeroRecruit_3',
    'FBHeroRecruit_4',
    'FBHeroRecruit_5',
    'ArrowAward',
    'DynastyAward',
    'GatherHero',
    'GatherHeroType',
    'HlMaphelptext',
    'Pantheon',
    'Express',
    'Method',
    'MethodItem',
    'Couplehero',
    'Coupleaim',
    'Couplerewards',
    'Crosscartoon',
    'Holiday_1',
    'Signtime_2',
    'HolidayWelfare_1',
    'HolidayChange_1',
    'HolidayShop_1',
    'Scope',
    'FactionCollection',
    'Expressreward',
    'BattleFailGuide',
    'StarCard',
    'ActivityGP',
    'DragonInvasion',
    'GiftVarn',
    'DragonAtkReward',
    'CBuff',
    'SDKWelfareTitle',
    'HlMapResArea',
  ];
}
