/*
 * Loading this module registers listeners that turn won battles and answered requests into counted
 * deeds. Each listener passes its deed to `countDeed`, from which tasks and missions take their
 * progress. Since requests are counted once answered, a listener can also read the reply to learn
 * how often something was done.
 */
import { onVictory } from '../battle/battles';
import type { Context } from '../core/Context';
import { countDeed, Deed, deedsToday } from './deeds';
import { onAnswered } from '../core/handlers';

// Deeds that tasks count. Most of them are noticed when the requests for them have been answered.

/** Counts a login today. A player who is still online when a new day begins gets it without logging in again. */
export function countLogin(context: Context): void {
  // A second login on the same day finds the deed already counted and adds nothing.
  if (!deedsToday(context, Deed.CAME)) countDeed(context, Deed.CAME);
}

onAnswered('ProtoPlayer_PlayerLoginReq', countLogin);
onVictory((context) => countDeed(context, Deed.BATTLE_WON));
// Counts the entries of `dropStr`, so three entries count as three sweeps. Without that list the
// number is undefined, as in the calls that pass none.
onAnswered('ProtoInstance_InstanceMopupInstReq', (context, _request, { dropStr }) =>
  countDeed(context, Deed.SWEPT, dropStr?.length),
);
onAnswered('ProtoHero_HeroUseItemUpLvReq', (context) => countDeed(context, Deed.HERO_TAUGHT));
// Training with one key counts as one deed per request, however many steps it takes.
for (const name of ['ProtoHero_HeroTrainReq', 'ProtoHero_HeroOneKeyTrainReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.HERO_TRAINED));
for (const name of ['ProtoHero_HeroUpSkillReq', 'ProtoHero_HeroOneKeyUpSkillReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.SKILL_IMPROVED));
for (const name of [
  'ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq',
  'ProtoManor_ManorImmediateBuildOrUpGradeBuildReq',
] as const)
  onAnswered(name, (context) => countDeed(context, Deed.BUILT));
for (const name of ['ProtoShop_ShopBuyShopItemReq', 'ProtoCampaign_CampaignTogetherBuyPurchaseReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.BOUGHT));
for (const name of [
  'ProtoHero_HeroGetGenRecruitReq',
  'ProtoHero_HeroGoldOneRecruitReq',
  'ProtoHero_HeroGoldTenRecruitReq',
] as const) {
  // One request can recruit several heroes: ten entries in `rewardInfo` count as ten.
  onAnswered(name, (context, _request, { rewardInfo }) => countDeed(context, Deed.HERO_RECRUITED, rewardInfo?.length));
}
onAnswered('ProtoSmithy_SmithyForgingEquipReq', (context) => countDeed(context, Deed.FORGED));
for (const name of ['ProtoChat_ChatReq', 'ProtoMail_MailWriteMailReq'] as const)
  onAnswered(name, (context) => countDeed(context, Deed.WROTE));
// Counts the donation itself, not its amount.
onAnswered('ProtoFaction_FactionDonateSkillReq', (context) => countDeed(context, Deed.GAVE_TO_LEGION));
onAnswered('ProtoFaction_FactionGetPersonRewardReq', (context) => countDeed(context, Deed.LEGION_MISSION));
