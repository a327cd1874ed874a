import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { matchOf, SHARE_FACTORS, SUPPORT_ROOTS } from '../../src/hero/troops/troopRules';
import { GOLD, SILVER } from '../../server/player/attributes';
import { isOpen } from '../../server/player/functions';
import { heroesByPower, heroesOf, troopUid, troopsOf } from '../../server/heroes/heroes';
import { canPay, parseRewards } from '../../server/player/rewards';
import { row, type Row, table } from '../../server/core/tables';
import type { Lord } from './Lord';

const HERO = 4;
const MANY = 50;
const LEADERS = 5;
const SUIT = 1;
const UNION_LINES = [1, 2, 3, 4];
const ONLY_ONCE = 1;
const MONEY = [GOLD, SILVER];
const MOST_BOUGHT = 10;

const bestOf = ({ player }: Lord) => heroesByPower(player).slice(0, LEADERS);

/** What red dots lead everybody to: new heroes and troops, and what his best heroes can rise in. */
export function followDots(lord: Lord): void {
  const { player } = lord;
  for (const { id } of table('HERO').values()) lord.ask('ProtoHero_HeroCompositeReq', { heroDefId: id });
  for (const { id } of table('ARMY').values()) lord.ask('ProtoBarracks_BarracksActivateSoldierReq', { soldierId: id });
  const leaders = bestOf(lord);
  const taken = new Set(leaders.map(({ hero }) => hero.troop));
  for (const { hero } of leaders) {
    const free = !hero.troop && Object.values(troopsOf(player)).find(({ id }) => !taken.has(id));
    if (free) {
      taken.add(free.id);
      give(lord, hero, free.id);
    }
    const heroUid = BigInt(hero.uid);
    lord.repeat('ProtoHero_HeroUpgradeQualityReq', { heroUid }, MANY);
    lord.repeat('ProtoHero_HeroActivateTalentReq', { heroUid, mode: 1 }, MANY);
    if (!hero.job) lord.ask('ProtoHero_HeroSelectJobReq', { heroUid, jobId: 100 * row('HERO', hero.id)!.job + 1 });
    lord.repeat('ProtoHero_HeroUpJobLvReq', { heroUid }, MANY);
    for (const type of UNION_LINES) lord.repeat('ProtoHero_UpgradeHeroAttackReq', { heroUid, type }, MANY);
    if (!troopsOf(player)[hero.troop]) continue;
    const armyUid = BigInt(troopUid(player, hero.troop));
    for (const type of SUPPORT_ROOTS) lord.repeat('ProtoBarracks_ArmyUpgradeStuntReq', { armyUid, type }, MANY);
    lord.repeat(
      'ProtoBarracks_BarracksRefinementSoldierReq',
      { soldierId: hero.troop, unlocks: [0, 1, 2], skillIndex: [1, 2, 3, 4] },
      MANY,
    );
  }
}

/** What else makes a lord stronger: whoever is thorough looks after it each day. */
export function improve(lord: Lord): void {
  arm(lord, bestOf(lord));
  trade(lord);
  for (const { id } of table('HEROYUAN').values())
    lord.repeat('ProtoHero_HeroUpgradeHeroYuanLvReq', { heroYuanUid: id }, MANY);
  for (const hero of Object.values(heroesOf(lord.player)))
    lord.ask('ProtoHero_HeroUpgradePictureReq', { type: HERO, uid: BigInt(hero.uid) });
  if (isOpen(lord.player, FunctionManageIdx.TACTICAL)) plan(lord);
  lord.ask('ProtoSmithy_IntensifyAllPartReq', { suitId: SUIT });
  lord.repeat('ProtoPlayer_PlayerUpgradeZhanguReq', {}, MANY);
  lord.repeat('ProtoPlayer_PlayerWushengUpgradeReq', { type: ONLY_ONCE }, MANY);
  lord.repeat('ProtoWeapon_WeaponUseItemUpLvReq', { num: 1 }, MANY);
  for (const { id } of table('HORSE').values()) lord.ask('ProtoPlayer_PlayerActiveMountReq', { mountId: id });
  lord.repeat('ProtoPlayer_PlayerMountUpRankReq', {}, MANY);
}

const give = (lord: Lord, hero: { uid: number }, troop: number) =>
  lord.ask('ProtoHero_HeroBindArmyReq', {
    heroUid: BigInt(hero.uid),
    armyUid: BigInt(troopUid(lord.player, troop)),
  });

/** Each of his best heroes leads the troops that suit him best. */
function arm(lord: Lord, leaders: ReturnType<typeof heroesByPower>): void {
  const free = new Map(Object.values(troopsOf(lord.player)).map((troop) => [troop.id, row('ARMY', troop.id)!]));
  for (const { hero } of leaders) {
    const worth = ({ id, addition, quality }: Row<'ARMY'>) =>
      matchOf(addition, row('HERO', hero.id)!) * SHARE_FACTORS[quality] * (1 + troopsOf(lord.player)[id].star / 5);
    const [best] = [...free.values()].sort((a, b) => worth(b) - worth(a));
    if (!best) return;
    free.delete(best.id);
    if (hero.troop !== best.id) give(lord, hero, best.id);
  }
}

/** What trials, towers and hunts have paid buys what their shops sell. */
function trade(lord: Lord): void {
  for (const { id, type, cost, sell } of table('SHOP').values())
    if (sell && !MONEY.includes(parseRewards(cost)[0]?.id))
      for (let i = 0; i < MOST_BOUGHT && canPay(lord.player, cost); i++)
        if (!lord.ask('ProtoShop_ShopBuyShopItemReq', { shopType: type, shopId: id, buyTimes: 1, flowerCard: 0 }))
          break;
}

/** Tactics, with whoever is free on their sites. */
function plan(lord: Lord): void {
  const idle = heroesByPower(lord.player).map(({ hero }) => BigInt(hero.uid));
  for (const { id, skill } of table('METHOD').values()) {
    if (skill) {
      lord.ask('ProtoTactical_TacticalUnlockTacticalReq', { tid: id });
      while (
        lord.ask('ProtoTactical_TacticalUpgradeTacticalReq', { tid: id }) ??
        lord.ask('ProtoTactical_TacticalUpgradeTacticalLvReq', { tid: id })
      );
    } else if (lord.ask('ProtoTactical_TacticalUnlockAssistedSiteReq', { id }) && idle.length)
      lord.ask('ProtoTactical_TacticalReplaceHeroReq', { id, heroUid: idle.shift()! });
  }
}
