import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { fillPrizes, fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityHeroCoupleData } from '../ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from '../ActivityHeroCoupleLogic';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityWindow } from '../ActivityWindow';
import { drawDayBox } from '../offerCard';
import { drawStateButton } from '../stateButton';

// Rows of the window `ActivityHeroCouple`: sets of heroes who belong together, and missions.

type Couple = RowOf<typeof TemplateReader.COUPLE_HERO>;
type Aim = RowOf<typeof TemplateReader.COUPLE_AIM>;

// Kinds of claims for sets of heroes
const ONE_HERO = 1;
const WHOLE_SET = 2;
/** Kind of a claim for a mission. */
const MISSION_REWARD = 1;
const MISSION_CLAIMED = 1;

/** State of a hero in a set: not owned, owned and not yet registered, or registered. */
enum Member {
  MISSING,
  OWNED,
  REGISTERED,
}

type MemberItem = UiOf<'Activity/couple_row.lst_two_item'>;

/** Draws a set of heroes, and the reward for having all of them. */
export function HeroTeamRenderer(item: UiOf<'Activity/couple_row'>, couple: Couple): void {
  const members = splitList(couple.hero);
  const isClaimed = !!ActivityHeroCoupleData.inst.ExtraRewardMap[couple.id];
  // A set whose reward is claimed counts as complete.
  const ownedCount = isClaimed ? members.length : members.filter((id) => HeroData.getHeroById(Number(id))).length;
  const isComplete = ownedCount === members.length;
  const statusBeforeClaim = isComplete ? CLAIMABLE : WAITING;
  const status = isClaimed ? CLAIMED : statusBeforeClaim;
  drawDayBox(item.getChild('btn_all'), { title: '', rewards: couple.rewards, status }, () =>
    ActivityHeroCoupleLogic.sendGetLOLReward(WHOLE_SET, couple.id),
  );
  item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.OWNED_OF, ownedCount, members.length);
  drawMembers(item, couple, members);
}

/** Draws the heroes of a set. The player gets a reward for each hero whom he owns and registers here. */
function drawMembers(row: UiOf<'Activity/couple_row'>, couple: Couple, members: readonly string[]): void {
  const registered = ActivityHeroCoupleData.inst.CoupleInfoMap[couple.id] ?? [];
  const { number: rewardsOfMembers } = couple;
  const rewards = rewardsOfMembers.split(';');
  const stateOf = (member: string) => {
    if (registered.includes(member)) return Member.REGISTERED;
    return HeroData.getHeroById(Number(member)) ? Member.OWNED : Member.MISSING;
  };
  const list = row.getChild('lst_two');
  list.itemRenderer = (index: number, item: MemberItem) => {
    const hero = Number(members[index]);
    const state = stateOf(members[index]);
    item.name = `hero_${hero}`;
    item.setPage('c_type', state);
    item.showRedPoint(state === Member.OWNED);
    item.getChild('com_icon').url = ResConfig.getHeroHalfUrl(hero);
    item.text = heroName(hero);
    fillPrizes(item.getChild('lst_win'), rewards[index], state === Member.REGISTERED);
    item.offAll(item);
    item.onClick(item, () => ItemAccessOrReward(couple.id, hero, state));
  };
  list.numItems = members.length;
}

/** Registers a hero whom the player owns. For a hero whom he does not own, shows where to get the hero's souls. */
function ItemAccessOrReward(set: number, hero: number, state: Member): void {
  if (state === Member.REGISTERED) openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero });
  else if (state === Member.OWNED) ActivityHeroCoupleLogic.sendGetLOLReward(ONE_HERO, set, hero);
  else {
    const soul = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul;
    openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(soul) });
  }
}

/** Draws a mission with its progress. The button claims the reward, or leads to the place where it is earned. */
export function MissionRenderer(item: UiOf<'Activity/target_row'>, mission: Aim, page: ActivityWindow): void {
  const data = ActivityHeroCoupleData.inst;
  const progress = Number(data.CoepleMission[mission.id]?.reachNum ?? 0);
  const status = missionStatus(mission, data);
  item.name = `aim_${mission.id}`;
  item.setPage('c_state', status);
  item.getChild('text_title').text = ComFunConfig.formateTitleByMissionType({
    missiontype: mission.missiontype,
    lan: mission.language,
    target: mission.type,
  });
  item.getChild('text_des').text = `(${ComFunConfig.frameColorCurrAndNeed(progress, goalOf(mission))})`;
  fillRewards(item.getChild('lst_item'), mission.rewards);
  const go = () => ManageBasis.PanelManage.Jump(mission.panel, mission.pl_param, page);
  drawStateButton(item.getChild('btn_ok'), status, { go }, () =>
    ActivityHeroCoupleLogic.sendGetMissionReward(MISSION_REWARD, mission.id),
  );
}

/** `type` begins with the goal: "goal,…". */
const goalOf = ({ type }: Aim) => Number(type.split(',')[0]);

function missionStatus(
  mission: Aim,
  { CoepleMission: records }: Pick<ActivityHeroCoupleData, 'CoepleMission'>,
): number {
  const { state = 0, reachNum: progress = 0 } = records[mission.id] ?? {};
  if (state === MISSION_CLAIMED) return CLAIMED;
  return Number(progress) >= goalOf(mission) ? CLAIMABLE : WAITING;
}

/** Sorts missions: claimable ones first, claimed ones last. */
export function CoupleAimTMArrSort(aims: readonly Aim[], data: Pick<ActivityHeroCoupleData, 'CoepleMission'>): Aim[] {
  const order = [CLAIMABLE, WAITING, CLAIMED];
  const rank = (mission: Aim) => order.indexOf(missionStatus(mission, data));
  return [...aims].sort((a, b) => rank(a) - rank(b) || a.id - b.id);
}
