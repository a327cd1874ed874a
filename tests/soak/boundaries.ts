import { parseRewards } from '../../server/player/rewards';
import { mailboxOf } from '../../server/social/mailbox';
import { OWN_PLACE_TEMPLATE, PLACE_OF_SERVER_TEMPLATE } from '../../server/social/rankPrizes';
import { type Amounts, difference, toJson, type RandomBot, type PlannedRequest } from './RandomBot';
import { playerRequests } from './RequestGenerator';
import { inCopy, moveClock, passTime, restart, type World } from './world';

/**
 * What the player and the server do while a boundary passes. A boundary is a moment such as the start of a new day or
 * the end of an activity, at which rewards may expire.
 */
export const ABSENCES = ['online', 'away', 'restarted', 'killed'] as const;
export type Absence = (typeof ABSENCES)[number];

export interface Boundary {
  name: string;
  /** Seconds until the boundary, such as the start of a new day, has passed. */
  seconds: number;
  absence: Absence;
}

/** A reward that the player can get by one or more requests. */
interface Claim {
  steps: PlannedRequest[];
  gain: Amounts;
}

/** Ids of activities whose rewards expire, for `EXPIRING_REQUESTS`. */
const TIME_SPENT = 18;
const STALLS = 44;
const EACH_DAY = 42;
/** Activity in which players choose a gift pack. Players who have chosen none get the first pack. */
const CHOICES = 73;
/** Activity in which players sign in each day. Signing in later for a missed day costs gold. */
const SIGN_IN = 20;
/** Activity with a shop for points. Unspent points are worth nothing after the shop has closed. */
const POINTS = 74;
const DAILY = 1;

/**
 * Requests for rewards that are meant to expire if the player does not claim them in time, so their loss is no fault.
 * Rewards that can be claimed again on the next day need no entry here.
 */
const EXPIRING_REQUESTS = new Set([
  `ProtoMission_MissionAcqMissionRewardReq ${DAILY}`,
  'ProtoActivity_ActivityGetGiftAwdReq',
  'ProtoActivity_ActivityReceiveResourceInfoReq',
  'ProtoPlayer_PlayerGetFreeBoxReq',
  'ProtoTemple_TempleWorshipReq',
  'ProtoMission_MissionGetActiveNumRewardReq',
  'ProtoHero_HeroFeteInnReq',
  'ProtoCampaign_CampaignClassicSweepAwayReq',
  'ProtoFaction_FactionGetGiftNewReq',
  // The rewards of the next three requests depend on the cities that the legion holds at the moment.
  'ProtoFaction_FactionGetJobSalaryReq',
  'ProtoFaction_FactionHarvestReq',
  'ProtoFaction_FactionGetSpecialtyBoxReq',
  // Mails have an expiry time of their own.
  'ProtoMail_MailRecMailRewardReq',
  'ProtoMail_MailOnekeyAcqMailRewardReq',
  'ProtoHero_HeroWgbyRecruitReq',
  'ProtoActivity_ActivityRecruitReq',
  'ProtoPlayer_PlayerInteriorMopupReq',
  'ProtoDianFeng_DianFengMopUpReq',
  // Reward of a game that runs in the client. The simulated player has no client and cannot play it.
  'ProtoActivity_ActivityHolidayDropRewardReq',
  `ProtoActivity_ActivityGetActivityRewardReq ${TIME_SPENT}`,
  `ProtoActivity_ActivityGetActivityRewardReq ${STALLS}`,
  `ProtoActivity_ActivityGetActivityRewardReq ${EACH_DAY}`,
  `ProtoActivity_ActivityGetActivityRewardReq ${CHOICES}`,
  `ProtoActivity_ActivityGetActivityRewardReq ${SIGN_IN}`,
  `ProtoActivity_ActivityGetActivityRewardReq ${POINTS}`,
]);
const kindOf = ({ mtype, activityId = 0 }: { mtype?: number; activityId?: number }) =>
  mtype ?? Math.floor(activityId / 100_000);
const expires = ({ name, body }: PlannedRequest) =>
  EXPIRING_REQUESTS.has(name) ||
  EXPIRING_REQUESTS.has(`${name} ${kindOf(body as { mtype?: number; activityId?: number })}`);
/** Items that may be lost without harm to the player. */
const UNIMPORTANT_ITEMS = ['10021', '20190', '20191', '20192', '20193', '20194', '20195'];
const FEW_TRIES = 25;
const MANY_TRIES = 250;
export const BATTLE = 'ProtoCampaign_CampaignBatValidReq';
const BATTLE_RESULT = 'ProtoCampaign_CampaignBattleCallBackReq';

/** Requests that have given a reward at least once and cost nothing. */
export const rewardingRequests = new Set<string>();

const importantItems = (amounts: Amounts): Amounts =>
  Object.fromEntries(Object.entries(amounts).filter(([id]) => !UNIMPORTANT_ITEMS.includes(id)));

export const resultOf = ({ body }: PlannedRequest): PlannedRequest => {
  const { type, instId } = body as { type: number; instId: number };
  return { name: BATTLE_RESULT, body: { type, instId, star: 3, validStr: 'x' } };
};

/**
 * Finds everything that the player could claim now, in an order that the server accepts, and the battles that he could
 * win.
 */
const findClaims = (world: World, bot: RandomBot): Promise<Claim[]> =>
  inCopy(world, async ({ server }) => {
    const playerCopy = bot.copy();
    const chances: Claim[] = [];
    await playerCopy.connect(server);
    for (const name of playerRequests()) {
      if (name === BATTLE_RESULT) continue;
      const tried = new Set<string>();
      const kinds = new Set<number>();
      for (let i = 0; i < (rewardingRequests.has(name) ? MANY_TRIES : FEW_TRIES); i++) {
        const wish = { name, body: playerCopy.generator.request(server, name) };
        const text = toJson(wish.body);
        if (tried.has(text) || expires(wish)) continue;
        tried.add(text);
        const gain = playerCopy.tryOut(server, wish, true);
        if (!gain) continue;
        const { type } = wish.body as { type: number };
        if (name === BATTLE && kinds.has(type)) continue;
        const amounts = Object.values(importantItems(gain));
        if (name !== BATTLE && (!amounts.length || amounts.some((amount) => amount < 0))) continue;
        rewardingRequests.add(name);
        kinds.add(type);
        const steps = name === BATTLE ? [wish, resultOf(wish)] : [wish];
        const before = playerCopy.amounts(server);
        let reply: unknown;
        for (const step of steps) reply = (await playerCopy.send(server, step)).body;
        // Count only the rewards of the battle itself. Activities may reward the battle too, but not if they end at the
        // boundary and the battle is finished after it.
        const battleRewards = parseRewards((reply as { dropStr?: string }).dropStr ?? '');
        const received =
          name === BATTLE
            ? Object.fromEntries(battleRewards.map(({ id, count }) => [id, count]))
            : importantItems(difference(before, playerCopy.amounts(server)));
        if (Object.keys(received).length) chances.push({ steps, gain: received });
      }
    }
    await playerCopy.disconnect();
    return chances;
  });

/**
 * The items that the player owns in the end, if he sends the requests `before` before the boundary and the requests
 * `behind` after it.
 */
const amountsAfter = (
  world: World,
  bot: RandomBot,
  { seconds, absence: way }: Boundary,
  before: PlannedRequest[],
  behind: PlannedRequest[],
) =>
  inCopy(world, async (worldCopy) => {
    const playerCopy = bot.copy();
    await playerCopy.connect(worldCopy.server);
    for (const wish of before) await playerCopy.send(worldCopy.server, wish);
    if (way !== 'online') await playerCopy.disconnect();
    // A killed server loses a varying number of unsaved changes. So everything is saved first, which makes the results
    // comparable.
    worldCopy.server.save();
    if (way === 'restarted' || way === 'killed') await restart(worldCopy, seconds, way === 'killed');
    else moveClock(seconds);
    passTime(worldCopy.server);
    passTime(worldCopy.server);
    await playerCopy.connect(worldCopy.server);
    passTime(worldCopy.server);
    const { mails } = mailboxOf(playerCopy.player(worldCopy.server), worldCopy.server.now);
    const mailTexts = mails.flatMap(({ title, rewards }) => (rewards ? `"${title}" ${rewards}` : []));
    const prizes: Amounts = {};
    for (const { template, rewards = '' } of mails)
      if (template === OWN_PLACE_TEMPLATE || template === PLACE_OF_SERVER_TEMPLATE)
        for (const { id, count } of parseRewards(rewards)) prizes[id] = (prizes[id] ?? 0) + count;
    const granted: PlannedRequest[] = [];
    for (const wish of behind) if ((await playerCopy.send(worldCopy.server, wish)).isGranted) granted.push(wish);
    // A new login gives the player the rewards that he has not claimed, by mail.
    await playerCopy.disconnect();
    await playerCopy.connect(worldCopy.server);
    for (const type of [0, 1, 2, 3])
      await playerCopy.send(worldCopy.server, { name: 'ProtoMail_MailOnekeyAcqMailRewardReq', body: { type } });
    const wealth = playerCopy.amounts(worldCopy.server);
    await playerCopy.disconnect();
    return { wealth: importantItems(wealth), again: granted, letters: mailTexts, prizes };
  });

/** Checks that the player gets every reward exactly once, whether he claims it before or after the boundary. */
export async function* checkBoundary(world: World, bot: RandomBot, turn: Boundary): AsyncGenerator<string> {
  const allClaims = await findClaims(world, bot);
  const ifAway = await amountsAfter(world, bot, { ...turn, absence: 'away' }, [], []);
  const asPlanned = await amountsAfter(world, bot, turn, [], []);
  const other = difference(ifAway.wealth, asPlanned.wealth);
  const compareMails = (one: string[], other: string[]) => {
    const ofOne = (some: string[], others: string[]) => some.filter((letter) => !others.includes(letter)).join('; ');
    return `with the mails ${ofOne(one, other)} instead of ${ofOne(other, one)}`;
  };
  if (Object.keys(other).length)
    yield `a player who is ${turn.absence} has other items than one who is away: ${toJson(other)}, ${compareMails(asPlanned.letters, ifAway.letters)}`;
  let mailDifference = '';
  const compare = async (claimed: Claim[]): Promise<Amounts> => {
    const steps = claimed.flatMap((one) => one.steps);
    const isBattle = steps[0].name === BATTLE;
    const [before, behind] = isBattle ? [steps.slice(0, 1), steps.slice(1)] : [[], steps];
    const inTime = await amountsAfter(world, bot, turn, steps, []);
    const late = await amountsAfter(world, bot, turn, before, behind);
    mailDifference = compareMails(late.letters, inTime.letters);
    // Claiming in time may improve the player's place in a ranking, for example by experience. So ranking prizes are
    // left out.
    const changes = difference(difference(inTime.prizes, inTime.wealth), difference(late.prizes, late.wealth));
    const wrong = Object.entries(changes).filter(([id]) => claimed.some(({ gain }) => id in gain));
    // Some rewards of a battle are random. So a difference is a fault only if a whole reward is missing or was paid
    // twice.
    const isWhole = (sign: number) =>
      Object.entries(claimed[0].gain).every(([id, count]) => sign * (changes[id] ?? 0) >= count);
    return isBattle && !isWhole(1) && !isWhole(-1) ? {} : Object.fromEntries(wrong);
  };
  const isWrong = async (lot: Claim[]) => lot.length > 0 && Object.keys(await compare(lot)).length > 0;
  const battleClaims = allClaims.filter(({ steps }) => steps.length > 1);
  const otherClaims = allClaims.filter(({ steps }) => steps.length === 1);
  // A reward that can be claimed both before and right after the boundary is a daily reward. Getting it twice is no
  // fault, so such rewards are not compared.
  const claimRequests = otherClaims.flatMap(({ steps }) => steps);
  const { again } = await amountsAfter(world, bot, turn, claimRequests, claimRequests);
  const onceOnly = otherClaims.filter(({ steps }) => !again.includes(steps[0]));
  const suspects = (await isWrong(onceOnly)) ? onceOnly : [];
  for (const chance of [...battleClaims, ...suspects]) {
    const wrong = await compare([chance]);
    if (!Object.keys(wrong).length) continue;
    // Check again whether this is a daily reward. In the check above, a request that claims several rewards at once was
    // refused after the boundary, because other requests had already claimed them.
    const isClaim = chance.steps.length === 1;
    if (isClaim && (await amountsAfter(world, bot, turn, chance.steps, chance.steps)).again.length) continue;
    const [{ name, body }] = chance.steps;
    const { type } = body as { type?: number };
    yield `${name} ${type ?? ''}: a player who sends it only after the boundary finally has a difference of ${toJson(wrong)} to one who has sent it before, from ${toJson(chance.gain)} for ${toJson(body)}, ${mailDifference}`;
  }
}
