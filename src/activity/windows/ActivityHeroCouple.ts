import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { Proto } from '../../proto/Proto';
import { fillPrizes, fillRewards } from '../../ui/widgets/rewardStrip';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityHeroCoupleData } from '../ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from '../ActivityHeroCoupleLogic';
import { ActivityWindow } from '../ActivityWindow';
import { drawDayBox } from '../offerCard';
import { drawScore } from '../scoreBar';
import { drawStateButton } from '../stateButton';

const { API } = Proto;
type Couple = RowOf<typeof TemplateReader.COUPLE_HERO>;
type Aim = RowOf<typeof TemplateReader.COUPLE_AIM>;

const MISSIONS_TAB = 2;
const TAB_TITLES: readonly TextId[] = [110348, 110349, 110350];
// Kinds of claims for sets of heroes
const ONE_HERO = 1;
const WHOLE_SET = 2;
// Kinds of claims for missions and points
const MISSION_REWARD = 1;
const BOX_REWARD = 2;
const MISSION_CLAIMED = 1;

/** State of a hero in a set: not owned, owned and not yet registered, or registered. */
enum Member {
  MISSING,
  OWNED,
  REGISTERED,
}

type MemberItem = UiOf<'Activity/couple_row.lst_two_item'>;

/**
 * Sets of heroes who belong together. The player registers each hero of a set whom he owns, and gets a reward for him.
 * The complete set brings another reward. The last tab has missions. Everything brings points, which open reward boxes.
 *
 * The window requests the state of the event when it opens. After that reply and after each claim, `showFirstReward`
 * scrolls to the next reward.
 */
export class ActivityHeroCouple extends ActivityWindow<'Activity/Couple'> {
  protected override readonly closesAtEnd = true;
  /** Whether the first reply since the window was opened has arrived. */
  private hasReply = false;

  constructor() {
    super('Activity/Couple', [GameEventType.HERO_STATUS_UPDATE]);
    this.view.getController('c_type').on('change', this, this.showFirstReward);
  }

  /** Requests the state of the event. The window scrolls to the first reward when the reply arrives. */
  override onDisplay(): boolean {
    if (!super.onDisplay()) return false;
    this.hasReply = false;
    GameEventManager.onMsg(API.ProtoActivity_ActivityGetLOLMsgReq, this, this.showReply);
    // After a claim, the window scrolls to the next reward.
    for (const claimReply of [
      API.ProtoActivity_ActivityGetLOLRewardReq,
      API.ProtoActivity_ActivityGetLOLMissionRewardReq,
    ] as const)
      GameEventManager.onMsg(claimReply, this, this.showFirstReward);
    ActivityHeroCoupleLogic.sendGetLOLMsg();
    return true;
  }

  /**
   * Redraws the window with the new state of the event. Scrolls only after the first reply: later ones follow a new day
   * or a lost connection, and must not scroll away from what the player is looking at.
   */
  private showReply(): void {
    if (this.hasReply) this.binding.update();
    else this.showFirstReward();
    this.hasReply = true;
  }

  /** Redraws the window, and scrolls to the first entry with a reward to claim. */
  private showFirstReward(): void {
    this.binding.update();
    if (this.tab === MISSIONS_TAB) {
      // Missions with a reward to claim are at the top.
      this.view.getChild('lst_answer').scrollToView(0);
      return;
    }
    const firstClaimable = ActivityHeroCoupleData.inst.getRedPointByType(this.tab);
    if (firstClaimable >= 0) this.view.getChild('lst_two').scrollToView(firstClaimable);
  }

  protected override onNewDay(): void {
    ActivityHeroCoupleLogic.sendGetLOLMsg();
  }

  /** Index of the selected tab. The first two tabs show sets of heroes, the last tab shows missions. */
  private get tab(): number {
    return this.view.getController('c_type').selectedIndex;
  }

  /** Draws the selected tab, and the reward boxes for points. */
  refresh(): void {
    const { view, tab } = this;
    const data = ActivityHeroCoupleData.inst;
    const tabs = view.getChild('lst_left');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/Couple.lst_left_item'>) => {
      const hasReward = data.getRedPointByType(index) >= 0;
      item.text = TemplateReader.getLanguageById(TAB_TITLES[index]);
      item.showRedPoint(hasReward);
    });
    tabs.numItems = TAB_TITLES.length;
    tabs.selectedIndex = tab;

    view.getChild('lst_two').visible = tab !== MISSIONS_TAB;
    view.getChild('lst_answer').visible = tab === MISSIONS_TAB;
    // Only `ActivityCityGlory`, which uses the same component, needs this list.
    view.getChild('lst_city').visible = false;

    if (tab === MISSIONS_TAB) {
      const missions = CoupleAimTMArrSort(data.CoupleAimTMArr, data);
      const list = view.getChild('lst_answer');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
        this.MissionRenderer(item, missions[index]),
      );
      list.numItems = missions.length;
    } else {
      const sets = data.getHeroCoupleByType(tab);
      const list = view.getChild('lst_two');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/couple_row'>) =>
        this.HeroTeamRenderer(item, sets[index]),
      );
      list.numItems = sets.length;
    }
    this.drawBoxes();
  }

  /** Draws a set of heroes, and the reward for having all of them. */
  private HeroTeamRenderer(item: UiOf<'Activity/couple_row'>, couple: Couple): void {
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
    this.drawMembers(item, couple, members);
  }

  /** Draws the heroes of a set. The player gets a reward for each hero whom he owns and registers here. */
  private drawMembers(row: UiOf<'Activity/couple_row'>, couple: Couple, members: readonly string[]): void {
    const registered = ActivityHeroCoupleData.inst.CoupleInfoMap[couple.id] ?? [];
    const { number: rewardsOfMembers } = couple;
    const rewards = rewardsOfMembers.split(';');
    const stateOf = (member: string) => {
      if (registered.includes(member)) return Member.REGISTERED;
      return HeroData.getHeroById(Number(member)) ? Member.OWNED : Member.MISSING;
    };
    const list = row.getChild('lst_two');
    list.setRenderer(this, (index: number, item: MemberItem) => {
      const hero = Number(members[index]);
      const state = stateOf(members[index]);
      item.name = `hero_${hero}`;
      item.setPage('c_type', state);
      item.showRedPoint(state === Member.OWNED);
      item.getChild('com_icon').url = ResConfig.getHeroHalfUrl(hero);
      item.text = heroName(hero);
      fillPrizes(item.getChild('lst_win'), rewards[index], state === Member.REGISTERED);
      item.offAll(this);
      item.onClick(this, () => this.ItemAccessOrReward(couple.id, hero, state));
    });
    list.numItems = members.length;
  }

  /** Registers a hero whom the player owns. For a hero whom he does not own, shows where to get the hero's souls. */
  private ItemAccessOrReward(set: number, hero: number, state: Member): void {
    if (state === Member.REGISTERED) openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero });
    else if (state === Member.OWNED) ActivityHeroCoupleLogic.sendGetLOLReward(ONE_HERO, set, hero);
    else {
      const soul = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(soul) });
    }
  }

  /** Draws a mission with its progress. The button claims the reward, or leads to the place where it is earned. */
  private MissionRenderer(item: UiOf<'Activity/target_row'>, mission: Aim): void {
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
    const go = () => ManageBasis.PanelManage.Jump(mission.panel, mission.pl_param, this);
    drawStateButton(item.getChild('btn_ok'), status, { go }, () =>
      ActivityHeroCoupleLogic.sendGetMissionReward(MISSION_REWARD, mission.id),
    );
  }

  /** Draws the player's points, and the reward boxes for them. */
  private drawBoxes(): void {
    const data = ActivityHeroCoupleData.inst;
    const boxStatus = (id: number, cost: number) => {
      if (data.ReceivedBoxID[id]) return CLAIMED;
      return data.score >= cost ? CLAIMABLE : WAITING;
    };
    const boxes = data.CoupleRewardsTMArr.map(({ id, cost, rewards }) => ({
      id,
      cost,
      rewards,
      title: String(cost),
      status: boxStatus(id, cost),
    }));
    drawScore(this.view.getChild('com_under'), data.score, boxes, (at) =>
      ActivityHeroCoupleLogic.sendGetMissionReward(BOX_REWARD, boxes[at].id),
    );
  }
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
