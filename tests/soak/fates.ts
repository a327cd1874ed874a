import { parseRewards } from '../../server/player/rewards';
import { mailboxOf } from '../../server/social/mails';
import { OWN_PLACE_TEMPLATE, PLACE_OF_SERVER_TEMPLATE } from '../../server/social/rankPrizes';
import { type Amounts, difference, inWords, type Lord, type Wish } from './Lord';
import { requests } from './Wishes';
import { branch, jump, pass, restart, type World } from './world';

/** How a lord and his server spend the time in which something turns. */
export const WAYS = ['there', 'away', 'restarted', 'killed'] as const;
export type Way = (typeof WAYS)[number];

export interface Turn {
  name: string;
  /** Until it has passed. */
  seconds: number;
  way: Way;
}

/** Something that he can get by one request or more. */
interface Chance {
  steps: Wish[];
  gain: Amounts;
}

/** Plans of activities. */
const TIME_SPENT = 18;
const STALLS = 44;
const EACH_DAY = 42;
/** Who has not chosen a pack gets the first. */
const CHOICES = 73;
/** A day that was missed costs gold. */
const SIGN_IN = 20;
/** Points that nobody has spent are worth nothing when their shop closes. */
const POINTS = 74;
const DAILY = 1;

/** These go with the day, as players know. What he can claim anew on the next day needs no place here. */
const LAPSE = new Set([
  `ProtoMission_MissionAcqMissionRewardReq ${DAILY}`,
  'ProtoActivity_ActivityGetGiftAwdReq',
  'ProtoActivity_ActivityReceiveResourceInfoReq',
  'ProtoPlayer_PlayerGetFreeBoxReq',
  'ProtoTemple_TempleWorshipReq',
  'ProtoMission_MissionGetActiveNumRewardReq',
  'ProtoHero_HeroFeteInnReq',
  'ProtoCampaign_CampaignClassicSweepAwayReq',
  'ProtoFaction_FactionGetGiftNewReq',
  // What cities bring goes with them.
  'ProtoFaction_FactionGetJobSalaryReq',
  'ProtoFaction_FactionHarvestReq',
  'ProtoFaction_FactionGetSpecialtyBoxReq',
  // Letters have a time of their own.
  'ProtoMail_MailRecMailRewardReq',
  'ProtoMail_MailOnekeyAcqMailRewardReq',
  'ProtoHero_HeroWgbyRecruitReq',
  'ProtoActivity_ActivityRecruitReq',
  'ProtoPlayer_PlayerInteriorMopupReq',
  'ProtoDianFeng_DianFengMopUpReq',
  // A game that he has not played.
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
const lapses = ({ name, body }: Wish) =>
  LAPSE.has(name) || LAPSE.has(`${name} ${kindOf(body as { mtype?: number; activityId?: number })}`);
/** Nobody loses by these. */
const NO_GOODS = ['10021', '20190', '20191', '20192', '20193', '20194', '20195'];
const FEW = 25;
const MANY = 250;
export const BATTLE = 'ProtoCampaign_CampaignBatValidReq';
const END = 'ProtoCampaign_CampaignBattleCallBackReq';

/** Requests that have ever brought something and cost nothing. */
export const bringing = new Set<string>();

const goods = (amounts: Amounts): Amounts =>
  Object.fromEntries(Object.entries(amounts).filter(([id]) => !NO_GOODS.includes(id)));

export const endOf = ({ body }: Wish): Wish => {
  const { type, instId } = body as { type: number; instId: number };
  return { name: END, body: { type, instId, star: 3, validStr: 'x' } };
};

/** All that he could claim now, in an order in which the server grants it, and the battles that he could win. */
const chancesOf = (world: World, lord: Lord): Promise<Chance[]> =>
  branch(world, async ({ server }) => {
    const heir = lord.twin();
    const chances: Chance[] = [];
    await heir.come(server);
    for (const name of requests()) {
      if (name === END) continue;
      const tried = new Set<string>();
      const kinds = new Set<number>();
      for (let i = 0; i < (bringing.has(name) ? MANY : FEW); i++) {
        const wish = { name, body: heir.wishes.request(server, name) };
        const text = inWords(wish.body);
        if (tried.has(text) || lapses(wish)) continue;
        tried.add(text);
        const gain = heir.tryOut(server, wish, true);
        if (!gain) continue;
        const { type } = wish.body as { type: number };
        if (name === BATTLE && kinds.has(type)) continue;
        const amounts = Object.values(goods(gain));
        if (name !== BATTLE && (!amounts.length || amounts.some((amount) => amount < 0))) continue;
        bringing.add(name);
        kinds.add(type);
        const steps = name === BATTLE ? [wish, endOf(wish)] : [wish];
        const before = heir.wealth(server);
        let reply: unknown;
        for (const step of steps) reply = (await heir.ask(server, step)).body;
        // What else a victory counts for may end meanwhile.
        const spoils = parseRewards((reply as { dropStr?: string }).dropStr ?? '');
        const brought =
          name === BATTLE
            ? Object.fromEntries(spoils.map(({ id, count }) => [id, count]))
            : goods(difference(before, heir.wealth(server)));
        if (Object.keys(brought).length) chances.push({ steps, gain: brought });
      }
    }
    await heir.leave();
    return chances;
  });

/** What he has in the end, when he asks some before the turn, and some behind it. */
const wealthAfter = (world: World, lord: Lord, { seconds, way }: Turn, before: Wish[], behind: Wish[]) =>
  branch(world, async (own) => {
    const heir = lord.twin();
    await heir.come(own.server);
    for (const wish of before) await heir.ask(own.server, wish);
    if (way !== 'there') await heir.leave();
    // What was not yet written down may be taken back, but nobody could say how much that is.
    own.server.save();
    if (way === 'restarted' || way === 'killed') await restart(own, seconds, way === 'killed');
    else jump(seconds);
    pass(own.server);
    pass(own.server);
    await heir.come(own.server);
    pass(own.server);
    const { mails } = mailboxOf(heir.player(own.server), own.server.now);
    const letters = mails.flatMap(({ title, rewards }) => (rewards ? `"${title}" ${rewards}` : []));
    const prizes: Amounts = {};
    for (const { template, rewards = '' } of mails)
      if (template === OWN_PLACE_TEMPLATE || template === PLACE_OF_SERVER_TEMPLATE)
        for (const { id, count } of parseRewards(rewards)) prizes[id] = (prizes[id] ?? 0) + count;
    const again: Wish[] = [];
    for (const wish of behind) if ((await heir.ask(own.server, wish)).isGranted) again.push(wish);
    // What he has left lying is picked up for him.
    await heir.leave();
    await heir.come(own.server);
    for (const type of [0, 1, 2, 3])
      await heir.ask(own.server, { name: 'ProtoMail_MailOnekeyAcqMailRewardReq', body: { type } });
    const wealth = heir.wealth(own.server);
    await heir.leave();
    return { wealth: goods(wealth), again, letters, prizes };
  });

/** Whatever could be claimed or won before a turn is his afterwards, once, however he has spent it. */
export async function* checkTurn(world: World, lord: Lord, turn: Turn): AsyncGenerator<string> {
  const chances = await chancesOf(world, lord);
  const away = await wealthAfter(world, lord, { ...turn, way: 'away' }, [], []);
  const his = await wealthAfter(world, lord, turn, [], []);
  const other = difference(away.wealth, his.wealth);
  const letters = (one: string[], other: string[]) => {
    const ofOne = (some: string[], others: string[]) => some.filter((letter) => !others.includes(letter)).join('; ');
    return `by the letters ${ofOne(one, other)} and not ${ofOne(other, one)}`;
  };
  if (Object.keys(other).length)
    yield `whoever is ${turn.way} has other goods than who is away: ${inWords(other)}, ${letters(his.letters, away.letters)}`;
  let byLetters = '';
  const compare = async (lot: Chance[]): Promise<Amounts> => {
    const steps = lot.flatMap((one) => one.steps);
    const isBattle = steps[0].name === BATTLE;
    const [before, behind] = isBattle ? [steps.slice(0, 1), steps.slice(1)] : [[], steps];
    const inTime = await wealthAfter(world, lord, turn, steps, []);
    const late = await wealthAfter(world, lord, turn, before, behind);
    byLetters = letters(late.letters, inTime.letters);
    // What he claims in time, such as experience, may bring him a better place in a ranking.
    const changes = difference(difference(inTime.prizes, inTime.wealth), difference(late.prizes, late.wealth));
    const wrong = Object.entries(changes).filter(([id]) => lot.some(({ gain }) => id in gain));
    // Some of the spoils are luck: only whole ones tell.
    const isWhole = (sign: number) =>
      Object.entries(lot[0].gain).every(([id, count]) => sign * (changes[id] ?? 0) >= count);
    return isBattle && !isWhole(1) && !isWhole(-1) ? {} : Object.fromEntries(wrong);
  };
  const isWrong = async (lot: Chance[]) => lot.length > 0 && Object.keys(await compare(lot)).length > 0;
  const battles = chances.filter(({ steps }) => steps.length > 1);
  const claims = chances.filter(({ steps }) => steps.length === 1);
  // What he can claim again so soon is there for each day.
  const all = claims.flatMap(({ steps }) => steps);
  const { again } = await wealthAfter(world, lord, turn, all, all);
  const kept = claims.filter(({ steps }) => !again.includes(steps[0]));
  const suspects = (await isWrong(kept)) ? kept : [];
  for (const chance of [...battles, ...suspects]) {
    const wrong = await compare([chance]);
    if (!Object.keys(wrong).length) continue;
    // One request for all that waits is refused behind others that have taken it, but alone he can ask it again.
    const isClaim = chance.steps.length === 1;
    if (isClaim && (await wealthAfter(world, lord, turn, chance.steps, chance.steps)).again.length) continue;
    const [{ name, body }] = chance.steps;
    const { type } = body as { type?: number };
    yield `${name} ${type ?? ''}: whoever asks for it only after the turn has in the end ${inWords(wrong)} beside whoever has asked before, of ${inWords(chance.gain)} for ${inWords(body)}, ${byLetters}`;
  }
}
