/*
 * Plays the game as a simulated person by calling the server's request handlers directly in the
 * same process. A visit runs through play, which collects, spends, strengthens the heroes, fights
 * the campaign and then sweeps older cities. Requests pass through ask, which turns a refusal into
 * null, so the methods mostly try things and let the server say when to stop. The halt text
 * outlives a visit: a defeat in one visit changes what the next one improves. Changes in
 * belongings are added up in the ledger by comparing snapshots.
 */
import { attributesOf, FOOD, LEVEL, POWER, SILVER } from '../../server/player/attributes';
import { landsOf } from '../../server/home/city';
import { Context } from '../../server/core/Context';
import { equipmentOf, EQUIPMENT_PLACES } from '../../server/items/equipment';
import { isOpen } from '../../server/player/functions';
import type { GameServer } from '../../server/core/GameServer';
import { handlerOf, sendAfterAnswer, runAnsweredHandlers } from '../../server/core/handlers';
import { heroesByPower, teamPower, troopsOf } from '../../server/heroes/heroes';
import type { Player } from '../../server/core/Player';
import { Refusal } from '../../server/core/Refusal';
import { bagOf, countInBag, parseRewards } from '../../server/player/rewards';
import { row, table } from '../../server/core/tables';
import { CONQUEST, strongestTeam } from '../../server/heroes/teams';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import type { Reply, Request, RequestName } from '../../src/proto/Proto';
import { POOL_KINDS } from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { heroFightId, stageId } from '../../src/worldmap/rules';
import { followDots, improve } from './growth';

/** How somebody plays. */
interface Habits {
  name: string;
  /** Hours of the day at which he comes. */
  hours: number[];
  /** Battles that he has patience for, each time. */
  battles: number;
  /** Whether he also looks after what does not call him. */
  thorough: boolean;
}

/**
 * Visits at all four hours give at most 4 * 30 = 120 rounds a day. A round can hold several
 * battles, because tryAgain repeats a lost stage.
 */
export const CAREFUL: Habits = { name: 'careful', hours: [8, 12, 18, 22], battles: 30, thorough: true };
export const USUAL: Habits = { name: 'usual', hours: [8, 20], battles: 15, thorough: true };
/**
 * Without thorough he equips himself only while halt tells of a defeat, and leaves technologies
 * alone.
 */
export const LAZY: Habits = { name: 'lazy', hours: [20], battles: 6, thorough: false };

/** What stops whoever has won the whole campaign. */
export const DONE = 'no city is left';
/**
 * Prefix of the halt text after a defeat. Callers test it with startsWith, so no other reason to
 * stop may begin with this word.
 */
const LOST = 'lost';

const DAILY = 1;
const ACHIEVEMENT = 2;
const CLAIMABLE = 1;
/**
 * Remainder of a defId divided by 1000 that marks the missions claimed last: 3999 % 1000 is 999.
 */
const FINAL = 999;
const COMMON_DRAW = 5;
/**
 * Ends loops even if the server would go on accepting the request.
 */
const MOST_STEPS = 300;
const FIRST_SUIT = 1;
const SWEEPS = 20;
const TEAM = 5;
const ONE_LEVEL = 1;
const TEN = 10;
/** The market and the caravan. */
const SHOPS = [8, 16];
const MOST_BOUGHT = 10;
/**
 * Checked before each purchase, so the last one may still take his silver below this.
 */
const SAVINGS = 100_000;
/** Nobody buys more of what he does not use up. */
const ENOUGH = 500;
/**
 * After losing with a power of 50,000 he tries that hero again from about 51,000.
 */
const STRONGER = 1.02;
/** Lists of missions, and battles. */
const SEEN_BY_ALL = /Info|Bat/;

/** Plays like a person in front of the client: he asks the server for what his screen would offer him. */
export class Lord {
  /** What ended his last battles. */
  halt = '';
  /** What he has gained and spent of each item. */
  readonly ledger = new Map<number, { gained: number; spent: number }>();
  /** Which share of what would make him stronger he overlooks, as newcomers do. */
  overlooks = 0;
  /** Stages of the main line that he did not win at once. */
  readonly lostAtFirst: number[] = [];
  /**
   * Keeps further attempts at the same stage from being counted as first attempts.
   */
  private lastTried = 0;
  /** His power when he lost against the hero of a city: nobody tries again before he is stronger. */
  private readonly lostWith = new Map<number, number>();
  /**
   * Belongings at the last comparison; note replaces them each time it runs.
   */
  private known: Record<string, number> = {};

  constructor(
    readonly server: GameServer,
    readonly player: Player,
    readonly habits: Habits,
  ) {
    this.ask('ProtoPlayer_PlayerLoginReq', { loginAdd: '' });
    // Later changes are measured from here. An empty snapshot would make everything he owns look
    // gained.
    this.known = this.owned();
  }

  get level(): number {
    return attributesOf(this.player)[LEVEL];
  }

  get power(): number {
    // Not a pure read: it computes the team's power anew and also writes it to the attributes.
    return (attributesOf(this.player)[POWER] = teamPower(this.player));
  }

  /** One visit: what has gathered, what can grow, and as many battles as he likes. */
  play(isFirstToday: boolean): void {
    this.gather();
    if (isFirstToday) {
      followDots(this);
      // Whoever has lost does what the window after a defeat advises.
      if (this.habits.thorough || this.halt.startsWith(LOST)) improve(this);
    }
    // This has to run before halt is cleared, because grow looks there for a defeat in the last
    // visit to decide about equipment.
    this.grow();
    this.halt = '';
    for (let i = 0; i < this.habits.battles; i++) {
      // A failed fight has already put its reason in halt. If only his patience runs out, halt
      // stays empty.
      if (!this.fight()) break;
      this.claim();
      this.grow();
    }
    this.sweep();
    this.gather();
    this.grow();
  }

  /** Nothing when the server refuses. */
  ask<N extends RequestName>(name: N, request: Partial<Request<N>>): Reply<N> | null {
    // With overlooks at 0.25, about one request in four is dropped as if refused, which also ends
    // a repeat early. Names with Info or Bat are exempt: claim reads its lists without a null
    // check, and battles are no matter of attention.
    if (this.overlooks && !SEEN_BY_ALL.test(name) && Math.random() < this.overlooks) return null;
    const context = new Context(this.server, this.player);
    try {
      // A handler that returns nothing still succeeded. The empty object is truthy, and that is
      // what repeat and other callers test.
      const reply = handlerOf(name)!(request as never, context) ?? {};
      runAnsweredHandlers(name, context, request, reply);
      sendAfterAnswer(context);
      return reply as Reply<N>;
    } catch (error) {
      // A refusal is a normal answer here. Other errors must go on, or a broken handler would look
      // like a refusal.
      if (error instanceof Refusal) return null;
      throw error;
    } finally {
      // Runs after refusals and errors too. If context.before is empty, any change stays in the
      // difference that the next note finds.
      if (context.before.length) this.note();
    }
  }

  /**
   * The request is built once by the caller, so its values stay the same in each round.
   */
  repeat<N extends RequestName>(name: N, request: Partial<Request<N>>, most = MOST_STEPS): void {
    for (let i = 0; i < most && this.ask(name, request); i++);
  }

  private owned(): Record<string, number> {
    // Where an id occurs in both, the attribute wins.
    return { ...bagOf(this.player), ...attributesOf(this.player) };
  }

  private note(): void {
    const before = this.known;
    const now = this.owned();
    this.known = now;
    // Both sets of keys are needed: an item that has gone from the bag is only in the old one.
    // Going from 5 to nothing adds 5 to spent. Gains and losses between two snapshots cancel out,
    // so 10 gained and 4 used count as 6 gained.
    for (const id of Object.keys({ ...before, ...now })) {
      const change = (now[id] ?? 0) - (before[id] ?? 0);
      if (!change) continue;
      const entry = this.ledger.get(Number(id)) ?? { gained: 0, spent: 0 };
      if (change > 0) entry.gained += change;
      else entry.spent -= change;
      this.ledger.set(Number(id), entry);
    }
  }

  // What waits for him

  private gather(): void {
    // Income and rewards come before the draws and the use of items, so that what they bring can
    // be used in the same visit.
    const { player, habits } = this;
    for (const id of Object.keys(landsOf(player)))
      this.ask('ProtoManor_ManorAcqSilverFoodAndResourcesReq', { manorId: Number(id) });
    this.build();
    this.claim();
    this.spend();
    this.repeat('ProtoHero_HeroGetGenRecruitReq', { recruitNum: COMMON_DRAW });
    for (const tab of [PubTab.Senior, PubTab.Army_Normal, PubTab.Army_Senior])
      this.repeat('ProtoHero_HeroGoldOneRecruitReq', { type: POOL_KINDS[tab] });
    // The entries are listed once, after the draws. An item that first comes out of another one
    // waits for the next gather.
    for (const [id, count] of Object.entries(bagOf(player)))
      if (count > 0 && row('ITEM', id)?.type === GameDataConfig.ITEM_TYPE_USE)
        this.ask('ProtoItem_ItemUseItemReq', {
          itemInfo: [{ itemId: Number(id), num: BigInt(count), buyNum: 0, shopId: 0 }] as never,
          itemDefStr: '',
        });
    if (!habits.thorough) return;
    this.ask('ProtoPlayer_PlayerGetComRwdSignReq', { key: 'cityPass', value: '' });
    // Asks for each row of the table and leaves it to the server to refuse what he can't have.
    for (const tech of table('TECH_PROGRESS').values())
      this.ask('ProtoManor_ManorTechUpgradeReq', { techId: tech.parent, techLv: tech.lv });
  }

  private build(): void {
    const lands = landsOf(this.player);
    for (const [id, { build, level }] of Object.entries(lands))
      this.ask('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', {
        manorId: Number(id),
        buildId: build,
        buildLv: level + 1,
      });
    // The unlock column lists plots separated by commas: "3,4" gives 3 and 4, while an empty entry
    // becomes 0 and is skipped.
    for (const { unlock } of table('BUILD_NUM').values())
      for (const plot of unlock.split(',').map(Number))
        if (plot && !lands[plot])
          for (const buildId of [15, 14, 16, 17, 18])
            this.ask('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', { manorId: plot, buildId, buildLv: 1 });
  }

  private claim(): void {
    const missions = this.ask('ProtoMission_MissionGetGuideMissionInfoReq', {})!.infos;
    for (const { defId, state } of missions)
      if (state === CLAIMABLE && defId % 1000 && defId % 1000 !== FINAL)
        this.ask('ProtoMission_MissionGetGuideMissionRewardReq', { defId });
    // The final missions get a pass of their own after the others have been claimed, and are asked
    // for whatever their state is.
    for (const { defId } of missions)
      if (defId % 1000 === FINAL) this.ask('ProtoMission_MissionGetGuideMissionRewardReq', { defId });
    const lists = this.ask('ProtoMission_MissionGetAllMissionInfoReq', {})!.allMissionData;
    for (const mtype of [DAILY, ACHIEVEMENT])
      for (const { mId, status } of Object.values(lists[mtype].missionData))
        if (status === CLAIMABLE) this.ask('ProtoMission_MissionAcqMissionRewardReq', { mtype, mId: [mId], getall: 1 });
    for (const { condition } of table('MISSION_BOX').values())
      this.ask('ProtoMission_MissionGetActiveNumRewardReq', { activeNum: condition });
    // Goes up to the city he is fighting for, cleared ones included.
    for (let cityId = 1; cityId <= this.city; cityId++) {
      this.ask('ProtoInstance_InstanceGetStarRewardReq', { cityId, pos: -1 });
      this.ask('ProtoInstance_InstanceGetStepRewardReq', { cityId });
    }
  }

  // What makes him stronger

  /** Gold calls heroes, silver buys what makes them better. */
  private spend(): void {
    // Each purchase is followed at once by a draw of ten, and the loop ends when the server
    // refuses to sell.
    const { player } = this;
    while (this.ask('ProtoHero_HeroBuyRecruitItemReq', { type: POOL_KINDS[PubTab.Senior], num: TEN }))
      this.ask('ProtoHero_HeroGoldTenRecruitReq', { type: POOL_KINDS[PubTab.Senior] });
    // The stock is checked once for each row, before buying, so up to ten purchases can carry it
    // past ENOUGH.
    for (const { id, type, item, cost } of table('SHOP').values())
      if (
        SHOPS.includes(type) &&
        parseRewards(cost)[0]?.id === SILVER &&
        countInBag(player, parseRewards(item)[0].id) < ENOUGH
      )
        for (let i = 0; i < MOST_BOUGHT && countInBag(player, SILVER) > SAVINGS; i++)
          if (!this.ask('ProtoShop_ShopBuyShopItemReq', { shopType: type, shopId: id, buyTimes: 1, flowerCard: 0 }))
            break;
  }

  private grow(): void {
    const { player, habits } = this;
    this.teach();
    // The ranking is taken after teach, since books can change who is strongest.
    for (const { hero } of heroesByPower(player).slice(0, 5)) {
      const heroUid = BigInt(hero.uid);
      this.repeat('ProtoHero_HeroUpStarReq', { heroUid, star: hero.star + 1 });
      if (isOpen(player, FunctionManageIdx.HERO_SKILL)) this.ask('ProtoHero_HeroOneKeyUpSkillReq', { heroUid });
      this.ask('ProtoHero_HeroOneKeyTrainReq', { heroUid });
      this.ask('ProtoHero_HeroUpRankReq', { heroUid });
      if (!hero.troop) continue;
      this.ask('ProtoBarracks_BarracksUpgradeSoldierStarReq', { soldierId: hero.troop });
    }
    this.repeat('ProtoPlayer_PlayerUpgradePrestigeReq', {});
    this.repeat('ProtoPlayer_PlayerUpgradeMilitaryReq', {});
    if (habits.thorough || this.halt.startsWith(LOST)) this.equip();
    // Comes last so that the team reflects all the growth above. It also replaces a team that
    // tryAgain had set up.
    this.ask('ProtoCampaign_CampaignBatsetupReq', { type: CONQUEST, heroStr: strongestTeam(player) });
  }

  /** Books go to whoever of his team has learnt least: there they reach farthest. */
  private teach(): void {
    for (let i = 0; i < MOST_STEPS; i++) {
      // Chosen anew for each book, because a book can change the order by power.
      const team = heroesByPower(this.player).slice(0, TEAM);
      const lessons = team.flatMap(({ hero }) => {
        const troop = troopsOf(this.player)[hero.troop];
        return [
          {
            level: hero.level,
            read: () => this.ask('ProtoHero_HeroUseItemUpLvReq', { heroUid: BigInt(hero.uid), mode: 0 }),
          },
          ...(troop
            ? [
                {
                  level: troop.level,
                  read: () =>
                    this.ask('ProtoBarracks_BarracksUpgradeSoldierReq', {
                      soldierId: troop.id,
                      upgradeType: ONE_LEVEL,
                    }),
                },
              ]
            : []),
        ];
      });
      // With heroes at levels 12 and 15 and a troop at 10, the troop learns next; on a tie the
      // earlier lesson stays. He must have a hero, as reduce without a start value throws on an
      // empty list.
      const next = lessons.reduce((least, lesson) => (lesson.level < least.level ? lesson : least));
      // Ends as soon as the one who has learnt least can't go on, even if others could.
      if (!next.read()) return;
    }
  }

  private equip(): void {
    const own = equipmentOf(this.player);
    for (const place of EQUIPMENT_PLACES) {
      const rule = row('EQUIPRULE', 10 * FIRST_SUIT + place)!;
      // The last digit of a piece's id is its place, as in the rule's id: place 3 of suit 1 is 13.
      const worn = Object.values(own.pieces).some(({ id, suit }) => suit && id % 10 === place);
      const made =
        !worn &&
        this.ask('ProtoSmithy_SmithyForgingEquipReq', {
          equipId: rule.id,
          items: parseRewards(rule.rules).map(({ id }) => id + 1),
        });
      // Forging only makes the piece; this second request puts it into the suit.
      if (made) this.ask('ProtoSmithy_SmithyQuickSaveEquipReq', { suitId: FIRST_SUIT, equipId: [made.equipUid] });
    }
  }

  // Battles

  /** How many stages he has won. */
  get stages(): number {
    const cities = this.player.slice('campaign', () => ({}) as Record<string, { stars: number[] }>);
    return Object.values(cities).reduce((sum, { stars }) => sum + stars.length, 0);
  }

  /** The city whose stages he fights for, and how many of them he has won. */
  get city(): number {
    const cities = this.player.slice('campaign', () => ({}) as Record<string, { stars: number[] }>);
    // Passes each city whose next stage has no row. With three stages, all won, stage 4 is missing
    // and the search goes on. After the last city it returns a number without a city, on which
    // fight stops with DONE.
    let city = 1;
    while (
      row('FBCITY', stageId(city, 1)) &&
      row('FBCITY', stageId(city, (cities[city]?.stars.length ?? 0) + 1)) === undefined
    )
      city++;
    return city;
  }

  private fight(): boolean {
    const { city, player } = this;
    const won = player.slice('campaign', () => ({}) as Record<string, { stars: number[] }>)[city]?.stars.length ?? 0;
    const stage = row('FBCITY', stageId(city, won + 1));
    if (!stage) return this.stop(DONE);
    // A false result can also mean that he wasn't let in, so the checks below look for level and
    // food first. Only what remains counts as a defeat.
    if (!this.battle(BattleType.COMBAT_TYPE_ZX, stage.id) && !this.tryAgain(stage.id)) {
      const { openlv = 0 } = row('CITY', city) ?? {};
      if (this.level < openlv) return this.stop(`city ${city} needs level ${openlv}`);
      if (attributesOf(player)[FOOD] < 2000) return this.stop('no food');
      return this.stop(`${LOST} to ${stage.power_show} power in city ${city}`);
    }
    return true;
  }

  /** Luck differs; who looks after his heroes also tries others when the strongest have lost. */
  private tryAgain(stage: number): boolean {
    const { player } = this;
    if (!this.habits.thorough) return [2, 3].some(() => this.battle(BattleType.COMBAT_TYPE_ZX, stage));
    // Leaves out the fifth strongest, then the fourth, then the third, so the two strongest stay
    // available. The first win ends the attempts.
    const best = heroesByPower(player);
    return [4, 3, 2].some((place) => {
      const team = best.filter((_, i) => i !== place);
      this.ask('ProtoCampaign_CampaignBatsetupReq', { type: CONQUEST, heroStr: strongestTeam(player, team) });
      return this.battle(BattleType.COMBAT_TYPE_ZX, stage);
    });
  }

  private stop(reason: string): false {
    // Returning false lets fight stop and give its reason in one statement.
    this.halt = reason;
    return false;
  }

  /** Whether he wins; not when he isn't let in either. */
  battle(type: number, instId: number): boolean {
    if (!this.ask('ProtoCampaign_CampaignBatValidReq', { type, instId, params: '' })) return false;
    // The star in the server's reply decides, not the one sent.
    const isWon = !!this.ask('ProtoCampaign_CampaignBattleCallBackReq', { type, instId, star: 3, validStr: '-' })?.star;
    // A stage lost once and won on the second attempt stays in lostAtFirst, and is listed once.
    // Refused battles never get here.
    if (type === BattleType.COMBAT_TYPE_ZX && instId !== this.lastTried) {
      this.lastTried = instId;
      if (!isWon) this.lostAtFirst.push(instId);
    }
    return isWon;
  }

  private challenge(fight: number): boolean {
    const { power } = this;
    // A hero he hasn't fought yet counts as 0, so the first challenge passes.
    if (power < STRONGER * (this.lostWith.get(fight) ?? 0)) return false;
    // Stored before the result is known, so a battle he wasn't let into also waits until he is
    // stronger.
    this.lostWith.set(fight, power);
    return this.battle(BattleType.COMBAT_TYPE_YXZ, fight);
  }

  /** The heroes of cleared cities bring badges and souls, for the food that is left. */
  private sweep(): void {
    const cities = this.player.slice('campaign', () => ({}) as Record<string, { heroStars: number[] }>);
    // Starts with the city cleared last and goes back to the first, so later cities get the food
    // first. In each city he challenges heroes in order until one attempt fails, then sweeps those
    // already beaten, the last one first.
    for (let city = this.city - 1; city > 0; city--) {
      for (
        let number = (cities[city]?.heroStars.length ?? 0) + 1;
        row('FBCITYHERO', heroFightId(city, number));
        number++
      )
        if (!this.challenge(heroFightId(city, number))) break;
      for (let place = cities[city]?.heroStars.length ?? 0; place > 0; place--)
        this.ask('ProtoInstance_InstanceMopupInstReq', {
          instId: heroFightId(city, place),
          num: SWEEPS,
          itemInfo: '0:0',
        });
    }
  }
}
