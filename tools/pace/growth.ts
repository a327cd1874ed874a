import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { matchOf, SHARE_FACTORS, SUPPORT_ROOTS } from '../../src/hero/troops/troopRules';
import { GOLD, SILVER } from '../../server/player/attributes';
import { isOpen } from '../../server/player/functions';
import { heroesOf, type Hero } from '../../server/heroes/heroes';
import { troopUid, troopsOf } from '../../server/troops/troops';
import { canPay, parseRewards } from '../../server/player/rewards';
import { existingRow, type Row, table } from '../../server/core/tables';
import type { Bot } from './Bot';
import { heroesByPower } from '../../server/heroes/heroPower';

const HERO = 4;
const MOST_REPEATS = 50;
const SUIT = 1;
const UNION_LINES = [1, 2, 3, 4];
const ONLY_ONCE = 1;
const COMMON_CURRENCIES = [GOLD, SILVER];
const MOST_PURCHASES = 10;

const strongestHeroes = ({ player }: Bot) => heroesByPower(player).slice(0, MAX_TEAM_HEROES);

/** Follows the red dots, as all players do: activates new heroes and troops, and improves the strongest heroes. */
export function followDots(bot: Bot): void {
  const { player } = bot;
  for (const { id } of table('HERO').values()) bot.send('ProtoHero_HeroCompositeReq', { heroDefId: id });
  for (const { id } of table('ARMY').values()) bot.send('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: id });
  const leaders = strongestHeroes(bot);
  const usedTroops = new Set(leaders.map(({ hero }) => hero.troop));
  for (const { hero } of leaders) {
    const freeTroop = !hero.troop && Object.values(troopsOf(player)).find(({ id }) => !usedTroops.has(id));
    if (freeTroop) {
      usedTroops.add(freeTroop.id);
      assignTroop(bot, hero, freeTroop.id);
    }
    improveHero(bot, hero);
    if (troopsOf(player)[hero.troop]) improveTroop(bot, hero.troop);
  }
}

/** Raises a hero's quality, talents, job and unions as far as the items last. */
function improveHero(bot: Bot, hero: Hero): void {
  const heroUid = BigInt(hero.uid);
  bot.repeat('ProtoHero_HeroUpgradeQualityReq', { heroUid }, MOST_REPEATS);
  bot.repeat('ProtoHero_HeroActivateTalentReq', { heroUid, mode: 1 }, MOST_REPEATS);
  // The first of the jobs that a hero of this kind can choose.
  if (!hero.job) bot.send('ProtoHero_HeroSelectJobReq', { heroUid, jobId: 100 * existingRow('HERO', hero.id).job + 1 });
  bot.repeat('ProtoHero_HeroUpJobLvReq', { heroUid }, MOST_REPEATS);
  for (const type of UNION_LINES) bot.repeat('ProtoHero_UpgradeHeroAttackReq', { heroUid, type }, MOST_REPEATS);
}

/** Upgrades a troop's support sites and refines its skills as far as the items last. */
function improveTroop(bot: Bot, troop: number): void {
  const armyUid = BigInt(troopUid(bot.player, troop));
  for (const type of SUPPORT_ROOTS) bot.repeat('ProtoBarracks_ArmyUpgradeStuntReq', { armyUid, type }, MOST_REPEATS);
  bot.repeat(
    'ProtoBarracks_BarracksRefinementSoldierReq',
    { soldierId: troop, unlocks: [0, 1, 2], skillIndex: [1, 2, 3, 4] },
    MOST_REPEATS,
  );
}

/** Makes all other improvements. Thorough players do so each day, others only after a defeat. */
export function improveThoroughly(bot: Bot): void {
  assignBestTroops(bot, strongestHeroes(bot));
  buyFromModeShops(bot);
  for (const { id } of table('HEROYUAN').values())
    bot.repeat('ProtoHero_HeroUpgradeHeroYuanLvReq', { heroYuanUid: id }, MOST_REPEATS);
  for (const hero of Object.values(heroesOf(bot.player)))
    bot.send('ProtoHero_HeroUpgradePictureReq', { type: HERO, uid: BigInt(hero.uid) });
  if (isOpen(bot.player, FunctionManageIdx.TACTICAL)) learnTactics(bot);
  bot.send('ProtoSmithy_IntensifyAllPartReq', { suitId: SUIT });
  // The war drum, the war god and the temple's artifacts strengthen all heroes.
  bot.repeat('ProtoPlayer_PlayerUpgradeZhanguReq', {}, MOST_REPEATS);
  bot.repeat('ProtoPlayer_PlayerWushengUpgradeReq', { type: ONLY_ONCE }, MOST_REPEATS);
  bot.repeat('ProtoWeapon_WeaponUseItemUpLvReq', { num: 1 }, MOST_REPEATS);
  for (const { id } of table('HORSE').values()) bot.send('ProtoPlayer_PlayerActiveMountReq', { mountId: id });
  bot.repeat('ProtoPlayer_PlayerMountUpRankReq', {}, MOST_REPEATS);
}

const assignTroop = (bot: Bot, hero: { uid: number }, troop: number) =>
  bot.send('ProtoHero_HeroBindArmyReq', {
    heroUid: BigInt(hero.uid),
    armyUid: BigInt(troopUid(bot.player, troop)),
  });

/** A troop with this many stars strengthens its hero twice as much as one without stars. */
const STARS_FOR_DOUBLE_VALUE = 5;

/** Gives each of the strongest heroes the troop that suits him best. */
function assignBestTroops(bot: Bot, leaders: ReturnType<typeof heroesByPower>): void {
  const unassignedTroops = new Map(
    Object.values(troopsOf(bot.player)).map((troop) => [troop.id, existingRow('ARMY', troop.id)]),
  );
  for (const { hero } of leaders) {
    // How much the troop strengthens this hero. It rises with the troop's quality and stars.
    const valueOf = ({ id, addition, quality }: Row<'ARMY'>) =>
      matchOf(addition, existingRow('HERO', hero.id)) *
      SHARE_FACTORS[quality] *
      (1 + troopsOf(bot.player)[id].star / STARS_FOR_DOUBLE_VALUE);
    const [best] = [...unassignedTroops.values()].sort((a, b) => valueOf(b) - valueOf(a));
    if (!best) return;
    unassignedTroops.delete(best.id);
    if (hero.troop !== best.id) assignTroop(bot, hero, best.id);
  }
}

/** Buys goods in the shops of battle modes, with the currencies that these modes pay. */
function buyFromModeShops(bot: Bot): void {
  for (const { id, type, cost, sell } of table('SHOP').values())
    if (sell && !COMMON_CURRENCIES.includes(parseRewards(cost)[0]?.id))
      for (let i = 0; i < MOST_PURCHASES && canPay(bot.player, cost); i++)
        if (!bot.send('ProtoShop_ShopBuyShopItemReq', { shopType: type, shopId: id, buyTimes: 1, flowerCard: 0 }))
          break;
}

/** Unlocks a tactic and improves it until the server refuses both kinds of improvement. */
function learnTactic(bot: Bot, tid: number): void {
  bot.send('ProtoTactical_TacticalUnlockTacticalReq', { tid });
  const improve = () =>
    bot.send('ProtoTactical_TacticalUpgradeTacticalReq', { tid }) ??
    bot.send('ProtoTactical_TacticalUpgradeTacticalLvReq', { tid });
  while (improve());
}

/** Learns tactics (formations) and puts idle heroes on the sites of the tactics. */
function learnTactics(bot: Bot): void {
  const idle = heroesByPower(bot.player).map(({ hero }) => BigInt(hero.uid));
  for (const { id, skill } of table('METHOD').values()) {
    // Rows with a skill are tactics, the others are sites.
    if (skill) learnTactic(bot, id);
    else if (bot.send('ProtoTactical_TacticalUnlockAssistedSiteReq', { id }) && idle.length)
      bot.send('ProtoTactical_TacticalReplaceHeroReq', { id, heroUid: idle.shift()! });
  }
}
