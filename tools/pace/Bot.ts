import { citiesOf } from '../../server/campaign/campaign';
import { attributesOf, FOOD, LEVEL, POWER, SILVER } from '../../server/player/attributes';
import { landsOf } from '../../server/home/city';
import { Context } from '../../server/core/Context';
import { equipmentOf, EQUIPMENT_PLACES } from '../../server/items/equipment';
import { isOpen } from '../../server/player/functions';
import type { GameServer } from '../../server/core/GameServer';
import { handlerOf, addFollowingChanges, runAfterHandlers } from '../../server/core/handlers';
import { troopsOf } from '../../server/troops/troops';
import type { Player } from '../../server/core/Player';
import { Refusal } from '../../server/core/Refusal';
import { bagOf, countInBag, parseRewards } from '../../server/player/rewards';
import { existingRow, row, table } from '../../server/core/tables';
import { CONQUEST, strongestTeam } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { POOL_KINDS } from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { heroFightId, stageId } from '../../src/worldmap/rules';
import { followDots, improveThoroughly } from './growth';
import { teamPower, heroesByPower } from '../../server/heroes/heroPower';

/** How a bot plays. */
interface PlayingHabits {
  name: string;
  /** Hours of the day at which the bot logs in. */
  hours: number[];
  /** Largest number of battles in one visit. */
  battles: number;
  /** Whether the bot also improves what no red dot points to. */
  thorough: boolean;
}

export const CAREFUL: PlayingHabits = { name: 'careful', hours: [8, 12, 18, 22], battles: 30, thorough: true };
export const USUAL: PlayingHabits = { name: 'usual', hours: [8, 20], battles: 15, thorough: true };
export const LAZY: PlayingHabits = { name: 'lazy', hours: [20], battles: 6, thorough: false };

/** Value of `stopReason` when the whole campaign is won. */
export const CAMPAIGN_WON = 'no city is left';
const LOST_BATTLE = 'lost';
const ALL_STAR_REWARDS = -1;

const DAILY = 1;
const ACHIEVEMENT = 2;
const CLAIMABLE = 1;
/** The number of the last mission in each chapter of the guide. Ids of missions are 1000 * chapter + number. */
const FINAL_MISSION = 999;
/** Houses, farm, lumber camp, quarry and iron mine, in the order in which the bot builds them on free plots. */
const RESOURCE_BUILDINGS = [15, 14, 16, 17, 18];
/** Food that a battle of the campaign may cost. */
const FOOD_FOR_BATTLE = 2000;
const RECRUITS_AT_ONCE = 5;
const MOST_REPEATS = 300;
const FIRST_SUIT = 1;
const SWEEPS_PER_BATTLE = 20;
/**
 * The fifth, fourth and third strongest hero, counted from 0. After defeats, the sixth takes the place of each in turn.
 */
const REPLACED_HEROES = [4, 3, 2];
/** Value of `itemInfo` in a request to sweep a stage as often as possible, and not only until an item has dropped. */
const FOR_NO_ITEM = '0:0';
const ONE_LEVEL = 1;
const TEN_RECRUITS = 10;
/** Types of the shops where the bot buys: the market and the caravan. */
const SHOPS = [8, 16];
const MOST_PURCHASES = 10;
const SILVER_RESERVE = 100_000;
/** Items that the bot has in this number are not bought again. */
const ENOUGH_ITEMS = 500;
const RETRY_POWER_FACTOR = 1.02;
/**
 * Requests that `missedShare` does not affect, because even new players never miss them: those for information, and
 * battles.
 */
const NEVER_MISSED = /Info|Bat/;

/** The last digit of a piece's id is the place where it is worn. */
const placeOf = ({ id }: { id: number }): number => id % 10;
const forgingRule = (suit: number, place: number) => existingRow('EQUIPRULE', 10 * suit + place);

/** A simulated player without a client. The bot sends the requests that the game's windows would offer to a person. */
export class Bot {
  /** Why the last battles ended. */
  stopReason = '';
  /** Gained and spent amounts by item id. */
  readonly ledger = new Map<number, { gained: number; spent: number }>();
  /** Share of the possible improvements that the bot misses, as new players do. */
  missedShare = 0;
  /** Stages of the main campaign that were lost at the first try. */
  readonly lostAtFirst: number[] = [];
  private lastTried = 0;
  /**
   * The bot's power at its last battle against each hero of a city, by the id of the battle. The bot tries again only
   * when it is stronger.
   */
  private readonly powerAtLastTry = new Map<number, number>();
  private lastAmounts: Record<string, number> = {};

  constructor(
    readonly server: GameServer,
    readonly player: Player,
    readonly habits: PlayingHabits,
  ) {
    this.send('ProtoPlayer_PlayerLoginReq', { loginAdd: '' });
    this.lastAmounts = this.currentAmounts();
  }

  get level(): number {
    return attributesOf(this.player)[LEVEL];
  }

  get power(): number {
    return (attributesOf(this.player)[POWER] = teamPower(this.player));
  }

  /** One visit: collects what is ready, improves what it can, and fights up to `habits.battles` battles. */
  play(isFirstToday: boolean): void {
    this.collect();
    if (isFirstToday) {
      followDots(this);
      // After a defeat even careless players follow the advice of the defeat window.
      if (this.habits.thorough || this.stopReason.startsWith(LOST_BATTLE)) improveThoroughly(this);
    }
    this.improveTeam();
    this.stopReason = '';
    for (let i = 0; i < this.habits.battles; i++) {
      if (!this.fight()) break;
      this.claimRewards();
      this.improveTeam();
    }
    this.fightCityHeroes();
    this.collect();
    this.improveTeam();
  }

  /** Whether the bot overlooks this possibility, as new players often do. */
  private overlooks(name: RequestName): boolean {
    return this.missedShare > 0 && !NEVER_MISSED.test(name) && Math.random() < this.missedShare;
  }

  /** Sends a request to the server. Returns null if the server refuses it, or if the bot does not think of it. */
  send<N extends RequestName>(name: N, request: Partial<Request<N>>): Reply<N> | null {
    if (this.overlooks(name)) return null;
    const context = new Context(this.server, this.player);
    try {
      const reply = handlerOf(name)!(request as never, context) ?? {};
      runAfterHandlers(name, context, request, reply);
      addFollowingChanges(context);
      return reply as Reply<N>;
    } catch (error) {
      if (error instanceof Refusal) return null;
      throw error;
    } finally {
      // The server sends messages before its reply if it has changed something, such as the items in the bag.
      const mayHaveChangedItems = context.pushesBeforeReply.length > 0;
      if (mayHaveChangedItems) this.noteGainsAndCosts();
    }
  }

  /** Sends a request again and again, until the server refuses it. */
  repeat<N extends RequestName>(name: N, request: Partial<Request<N>>, most = MOST_REPEATS): void {
    for (let i = 0; i < most && this.send(name, request); i++);
  }

  private currentAmounts(): Record<string, number> {
    return { ...bagOf(this.player), ...attributesOf(this.player) };
  }

  /** Adds what the bot has gained and spent since the last call. */
  private noteGainsAndCosts(): void {
    const before = this.lastAmounts;
    const now = this.currentAmounts();
    this.lastAmounts = now;
    for (const id of Object.keys({ ...before, ...now })) {
      const change = (now[id] ?? 0) - (before[id] ?? 0);
      if (!change) continue;
      const entry = this.ledger.get(Number(id)) ?? { gained: 0, spent: 0 };
      if (change > 0) entry.gained += change;
      else entry.spent -= change;
      this.ledger.set(Number(id), entry);
    }
  }

  // Collecting rewards and spending resources

  /** Collects the city's resources, spends them, claims rewards, and uses the items in the bag. */
  private collect(): void {
    const { player, habits } = this;
    for (const id of Object.keys(landsOf(player)))
      this.send('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: Number(id) });
    this.build();
    this.claimRewards();
    this.spendMoney();
    this.repeat('ProtoHero_HeroGetGenRecruitReq', { recruitNum: RECRUITS_AT_ONCE });
    for (const tab of [PubTab.Senior, PubTab.Army_Normal, PubTab.Army_Senior])
      this.repeat('ProtoHero_HeroGoldOneRecruitReq', { type: POOL_KINDS[tab] });
    this.useItems();
    if (!habits.thorough) return;
    // The bonuses of all cities that the bot has cleared in the campaign.
    this.send('ProtoPlayer_PlayerGetComRwdSignReq', { key: 'cityPass', value: '' });
    // The server refuses technologies that cannot be researched yet.
    for (const tech of table('TECH_PROGRESS').values())
      this.send('ProtoManor_ManorTechUpgradeReq', { techId: tech.parent, techLv: tech.lv });
  }

  /** Opens the chests and other items of the bag that are there to be used. */
  private useItems(): void {
    for (const [id, count] of Object.entries(bagOf(this.player)))
      if (count > 0 && row('ITEM', id)?.type === GameDataConfig.ITEM_TYPE_USE)
        this.send('ProtoItem_ItemUseItemReq', {
          itemInfo: [{ itemId: Number(id), num: BigInt(count), buyNum: 0, shopId: 0 }] as never,
          itemDefStr: '',
        });
  }

  /**
   * Tries to upgrade every building of the city, and to build on every free plot. The server refuses what is not
   * possible yet.
   */
  private build(): void {
    const lands = landsOf(this.player);
    for (const [id, { build, level }] of Object.entries(lands))
      this.send('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', {
        manorId: Number(id),
        buildId: build,
        buildLv: level + 1,
      });
    const plots = [...table('BUILD_NUM').values()].flatMap(({ unlock }) => unlock.split(',').map(Number));
    for (const plot of plots) {
      const isFree = plot && !lands[plot];
      if (!isFree) continue;
      for (const buildId of RESOURCE_BUILDINGS)
        this.send('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', { manorId: plot, buildId, buildLv: 1 });
    }
  }

  /** Claims the rewards of missions, of daily activity and of the campaign's stars. */
  private claimRewards(): void {
    this.claimGuideMissions();
    const lists = this.send('ProtoMission_MissionGetAllMissionInfoReq', {})!.allMissionData;
    for (const mtype of [DAILY, ACHIEVEMENT])
      for (const { mId, status } of Object.values(lists[mtype].missionData))
        if (status === CLAIMABLE)
          this.send('ProtoMission_MissionAcqMissionRewardReq', { mtype, mId: [mId], getall: 1 });
    for (const { condition } of table('MISSION_BOX').values())
      this.send('ProtoMission_MissionGetActiveNumRewardReq', { activeNum: condition });
    for (let cityId = 1; cityId <= this.city; cityId++) {
      this.send('ProtoInstance_InstanceGetStarRewardReq', { cityId, pos: ALL_STAR_REWARDS });
      this.send('ProtoInstance_InstanceGetStepRewardReq', { cityId });
    }
  }

  private claimGuideMissions(): void {
    const missions = this.send('ProtoMission_MissionGetGuideMissionInfoReq', {})!.infos;
    for (const { defId, state } of missions)
      if (state === CLAIMABLE && defId % 1000 && defId % 1000 !== FINAL_MISSION)
        this.send('ProtoMission_MissionGetGuideMissionRewardReq', { defId });
    // The final mission is reached when all others are claimed, so its state in the list above is outdated.
    for (const { defId } of missions)
      if (defId % 1000 === FINAL_MISSION) this.send('ProtoMission_MissionGetGuideMissionRewardReq', { defId });
  }

  // Improving the team

  /** Spends gold on recruiting heroes, and silver on items that improve them. */
  private spendMoney(): void {
    const buyTenRecruits = () =>
      this.send('ProtoHero_HeroBuyRecruitItemReq', { type: POOL_KINDS[PubTab.Senior], num: TEN_RECRUITS });
    // The server refuses when the gold is used up.
    while (buyTenRecruits()) this.send('ProtoHero_HeroGoldTenRecruitReq', { type: POOL_KINDS[PubTab.Senior] });
    this.buyForSilver();
  }

  /** Buys goods that cost silver, but keeps a reserve, and buys nothing of which the bot has enough. */
  private buyForSilver(): void {
    const { player } = this;
    for (const { id, type, item, cost } of table('SHOP').values()) {
      const isForSilver = SHOPS.includes(type) && parseRewards(cost)[0]?.id === SILVER;
      if (!isForSilver || countInBag(player, parseRewards(item)[0].id) >= ENOUGH_ITEMS) continue;
      for (let i = 0; i < MOST_PURCHASES && countInBag(player, SILVER) > SILVER_RESERVE; i++)
        if (!this.send('ProtoShop_ShopBuyShopItemReq', { shopType: type, shopId: id, buyTimes: 1, flowerCard: 0 }))
          break;
    }
  }

  /** Makes the improvements that every player makes often, and sends the strongest heroes into battle. */
  private improveTeam(): void {
    const { player, habits } = this;
    this.useBooks();
    for (const { hero } of heroesByPower(player).slice(0, MAX_TEAM_HEROES)) {
      const heroUid = BigInt(hero.uid);
      this.repeat('ProtoHero_HeroUpStarReq', { heroUid, star: hero.star + 1 });
      if (isOpen(player, FunctionManageIdx.HERO_SKILL)) this.send('ProtoHero_HeroOneKeyUpSkillReq', { heroUid });
      this.send('ProtoHero_HeroOneKeyTrainReq', { heroUid });
      this.send('ProtoHero_HeroUpRankReq', { heroUid });
      if (hero.troop) this.send('ProtoBarracks_BarracksUpgradeSoldierStarReq', { soldierId: hero.troop });
    }
    // Raises the player's reputation and his military rank.
    this.repeat('ProtoPlayer_PlayerUpgradePrestigeReq', {});
    this.repeat('ProtoPlayer_PlayerUpgradeMilitaryReq', {});
    // After a defeat even careless players follow the advice of the defeat window.
    if (habits.thorough || this.stopReason.startsWith(LOST_BATTLE)) this.equip();
    this.send('ProtoCampaign_CampaignBatsetupReq', { type: CONQUEST, heroStr: strongestTeam(player) });
  }

  /** The heroes of the team and their troops, each with the request that uses an experience book for it. */
  private trainableUnits() {
    const team = heroesByPower(this.player).slice(0, MAX_TEAM_HEROES);
    return team.flatMap(({ hero }) => {
      const troop = troopsOf(this.player)[hero.troop];
      // Mode 0 raises the hero by one level.
      const trainHero = () => this.send('ProtoHero_HeroUseItemUpLvReq', { heroUid: BigInt(hero.uid), mode: 0 });
      const trainTroop = () =>
        this.send('ProtoBarracks_BarracksUpgradeSoldierReq', { soldierId: troop.id, upgradeType: ONE_LEVEL });
      return [
        { level: hero.level, useBook: trainHero },
        ...(troop ? [{ level: troop.level, useBook: trainTroop }] : []),
      ];
    });
  }

  /**
   * Uses experience books for the hero or troop of the team with the lowest level, where a book raises the level most.
   */
  private useBooks(): void {
    for (let i = 0; i < MOST_REPEATS; i++) {
      const lowest = this.trainableUnits().reduce((least, unit) => (unit.level < least.level ? unit : least));
      // Refused when the books are used up, or when the level cannot rise further now.
      if (!lowest.useBook()) return;
    }
  }

  /** Forges a piece of equipment for each place that has none, and puts it on. */
  private equip(): void {
    const wornPieces = Object.values(equipmentOf(this.player).pieces).filter(({ suit }) => suit);
    for (const place of EQUIPMENT_PLACES) {
      const isTaken = wornPieces.some((piece) => placeOf(piece) === place);
      if (isTaken) continue;
      const rule = forgingRule(FIRST_SUIT, place);
      // The rule names kinds of materials, such as 500010. The simplest material of a kind has the next id.
      const materials = parseRewards(rule.rules).map(({ id }) => id + 1);
      const forged = this.send('ProtoSmithy_SmithyForgingEquipReq', { equipId: rule.id, items: materials });
      if (forged) this.send('ProtoSmithy_SmithyQuickSaveEquipReq', { suitId: FIRST_SUIT, equipId: [forged.equipUid] });
    }
  }

  // Fighting battles

  get stagesWon(): number {
    return Object.values(citiesOf(this.player)).reduce((sum, { stars }) => sum + stars.length, 0);
  }

  /** The city whose stages the bot fights now. */
  get city(): number {
    const cities = citiesOf(this.player);
    const cityExists = (city: number) => !!row('FBCITY', stageId(city, 1));
    const isWon = (city: number) => !row('FBCITY', stageId(city, (cities[city]?.stars.length ?? 0) + 1));
    let city = 1;
    while (cityExists(city) && isWon(city)) city++;
    return city;
  }

  /** Fights the next stage of the campaign. Returns false if the bot stops fighting, and notes the reason. */
  private fight(): boolean {
    const { city, player } = this;
    const won = citiesOf(player)[city]?.stars.length ?? 0;
    const stage = row('FBCITY', stageId(city, won + 1));
    if (!stage) return this.stopFighting(CAMPAIGN_WON);
    const hasWon = this.battle(BattleType.COMBAT_TYPE_ZX, stage.id) || this.tryAgain(stage.id);
    return hasWon || this.stopFighting(this.reasonForDefeat(city, stage.power_show));
  }

  /** Why the bot could not win a stage: the server has refused the battle, or the opponents were too strong. */
  private reasonForDefeat(city: number, opponentPower: number): string {
    const { openlv: neededLevel = 0 } = row('CITY', city) ?? {};
    if (this.level < neededLevel) return `city ${city} needs level ${neededLevel}`;
    if (attributesOf(this.player)[FOOD] < FOOD_FOR_BATTLE) return 'no food';
    return `${LOST_BATTLE} to ${opponentPower} power in city ${city}`;
  }

  /** Repeats a lost battle, since luck differs. Thorough players also replace one of the strongest heroes each time. */
  private tryAgain(stage: number): boolean {
    const { player } = this;
    const tryOnce = () => this.battle(BattleType.COMBAT_TYPE_ZX, stage);
    if (!this.habits.thorough) return tryOnce() || tryOnce();
    const heroes = heroesByPower(player);
    const teamWithout = (place: number) => strongestTeam(player, heroes.toSpliced(place, 1));
    return REPLACED_HEROES.some((place) => {
      this.send('ProtoCampaign_CampaignBatsetupReq', { type: CONQUEST, heroStr: teamWithout(place) });
      return tryOnce();
    });
  }

  private stopFighting(reason: string): false {
    this.stopReason = reason;
    return false;
  }

  /** Fights a battle and returns whether it was won. Also false if the server does not allow it. */
  battle(type: number, instId: number): boolean {
    if (!this.send('ProtoCampaign_CampaignBatValidReq', { type, instId, params: '' })) return false;
    // The bot reports a victory without a proof, so the server computes the battle and answers with the real result.
    const result = this.send('ProtoCampaign_CampaignBattleCallBackReq', { type, instId, star: 3, validStr: '-' });
    const isWon = !!result?.star;
    const isMainCampaign = type === BattleType.COMBAT_TYPE_ZX;
    if (isMainCampaign) this.noteFirstTry(instId, isWon);
    return isWon;
  }

  /** Counts a stage that was lost at the first try. The measurement prints these defeats by city. */
  private noteFirstTry(stage: number, isWon: boolean): void {
    const isRepeated = stage === this.lastTried;
    if (isRepeated) return;
    this.lastTried = stage;
    if (!isWon) this.lostAtFirst.push(stage);
  }

  /** Fights against the hero of a city, unless the bot has lost this battle and is hardly stronger now. */
  private fightCityHero(fight: number): boolean {
    const { power } = this;
    if (power < RETRY_POWER_FACTOR * (this.powerAtLastTry.get(fight) ?? 0)) return false;
    this.powerAtLastTry.set(fight, power);
    return this.battle(BattleType.COMBAT_TYPE_YXZ, fight);
  }

  /**
   * Spends the remaining food on battles against the heroes of cities that the bot has won. They give badges and souls.
   */
  private fightCityHeroes(): void {
    for (let city = this.city - 1; city > 0; city--) {
      this.winNewHeroFights(city);
      this.sweepHeroFights(city);
    }
  }

  private heroFightsWon(city: number): number {
    return citiesOf(this.player)[city]?.heroStars.length ?? 0;
  }

  /** Fights against the hero of a city until the bot loses or has won all of these fights. */
  private winNewHeroFights(city: number): void {
    for (let number = this.heroFightsWon(city) + 1; row('FBCITYHERO', heroFightId(city, number)); number++)
      if (!this.fightCityHero(heroFightId(city, number))) return;
  }

  /** Sweeps the fights that the bot has won, the hardest first: the bot gets their rewards without a battle. */
  private sweepHeroFights(city: number): void {
    for (let number = this.heroFightsWon(city); number > 0; number--)
      this.send('ProtoInstance_InstanceMopupInstReq', {
        instId: heroFightId(city, number),
        num: SWEEPS_PER_BATTLE,
        itemInfo: FOR_NO_ITEM,
      });
  }
}
