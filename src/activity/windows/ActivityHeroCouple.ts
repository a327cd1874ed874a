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
const TABS: readonly TextId[] = [110348, 110349, 110350];
const ONE_HERO = 1;
const WHOLE_SET = 2;
const MISSION_REWARD = 1;
const BOX_REWARD = 2;
const MISSION_CLAIMED = 1;

/** State of a hero in a set: not owned, owned and not yet registered, or registered. */
enum Member {
  MISSING,
  WAITS,
  REGISTERED,
}

const goalOf = ({ type }: Aim) => Number(type.split(',')[0]);

/** Sorts missions: claimable ones first, claimed ones last. */
export function CoupleAimTMArrSort(aims: readonly Aim[], data: Pick<ActivityHeroCoupleData, 'CoepleMission'>): Aim[] {
  const rank = (aim: Aim) => {
    const { state = 0, reachNum = 0 } = data.CoepleMission[aim.id] ?? {};
    return state === MISSION_CLAIMED ? 2 : Number(reachNum) >= goalOf(aim) ? 0 : 1;
  };
  return [...aims].sort((a, b) => rank(a) - rank(b) || a.id - b.id);
}

/**
 * Sets of heroes who belong together. Each registered hero brings a reward, and the complete set brings another one.
 */
export class ActivityHeroCouple extends ActivityWindow<'Activity/Couple'> {
  protected override readonly closesAtEnd = true;
  /** Whether the first reply since the window was opened has arrived. */
  private isKnown = false;

  constructor() {
    super('Activity/Couple', [GameEventType.HERO_STATUS_UPDATE]);
    this.view.getController('c_type').on('change', this, this.showFirstReward);
  }

  override onDisplay(): boolean {
    if (!super.onDisplay()) return false;
    this.isKnown = false;
    GameEventManager.onMsg(API.ProtoActivity_ActivityGetLOLMsgReq, this, () => {
      // Scrolls only after the first reply. Later replies follow a new day or a lost connection, and must not scroll
      // away from what the player is looking at.
      if (this.isKnown) this.binding.update();
      else this.showFirstReward();
      this.isKnown = true;
    });
    for (const reply of [
      API.ProtoActivity_ActivityGetLOLRewardReq,
      API.ProtoActivity_ActivityGetLOLMissionRewardReq,
    ] as const)
      GameEventManager.onMsg(reply, this, this.showFirstReward);
    this.onNewDay();
    return true;
  }

  protected override onNewDay(): void {
    ActivityHeroCoupleLogic.sendGetLOLMsg();
  }

  private get page(): number {
    return this.view.getController('c_type').selectedIndex;
  }

  /** Redraws the window, and scrolls to the first entry with a reward to claim. */
  private showFirstReward(): void {
    this.binding.update();
    const first = this.page === MISSIONS_TAB ? 0 : ActivityHeroCoupleData.inst.getRedPointByType(this.page);
    if (first >= 0) this.view.getChild(this.page === MISSIONS_TAB ? 'lst_answer' : 'lst_two').scrollToView(first);
  }

  refresh(): void {
    const { view, page } = this;
    const data = ActivityHeroCoupleData.inst;
    const tabs = view.getChild('lst_left');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/Couple.lst_left_item'>) => {
      item.text = TemplateReader.getLanguageById(TABS[index]);
      item.showRedPoint(data.getRedPointByType(index) >= 0);
    });
    tabs.numItems = TABS.length;
    tabs.selectedIndex = page;
    const sets = view.getChild('lst_two');
    const missions = view.getChild('lst_answer');
    [sets.visible, missions.visible] = [page !== MISSIONS_TAB, page === MISSIONS_TAB];
    view.getChild('lst_city').visible = false;
    if (page === MISSIONS_TAB) this.drawMissions();
    else this.drawSets(data.getHeroCoupleByType(page));
    const boxes = data.CoupleRewardsTMArr.map(({ id, cost, rewards }) => ({
      id,
      cost,
      rewards,
      title: String(cost),
      status: data.ReceivedBoxID[id] ? CLAIMED : data.score >= cost ? CLAIMABLE : WAITING,
    }));
    drawScore(view.getChild('com_under'), data.score, boxes, (at) =>
      ActivityHeroCoupleLogic.sendGetMissionReward(BOX_REWARD, boxes[at].id),
    );
  }

  private drawSets(sets: readonly Couple[]): void {
    const list = this.view.getChild('lst_two');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/couple_row'>) =>
      this.HeroTeamRenderer(item, sets[index]),
    );
    list.numItems = sets.length;
  }

  private HeroTeamRenderer(item: UiOf<'Activity/couple_row'>, couple: Couple): void {
    const members = splitList(couple.hero);
    const isTaken = !!ActivityHeroCoupleData.inst.ExtraRewardMap[couple.id];
    const owned = isTaken ? members.length : members.filter((id) => HeroData.getHeroById(Number(id))).length;
    const status = isTaken ? CLAIMED : owned === members.length ? CLAIMABLE : WAITING;
    drawDayBox(item.getChild('btn_all'), { title: '', rewards: couple.rewards, status }, () =>
      ActivityHeroCoupleLogic.sendGetLOLReward(WHOLE_SET, couple.id),
    );
    item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.OWNED_OF, owned, members.length);
    this.drawMembers(item, couple, members);
  }

  private drawMembers(row: UiOf<'Activity/couple_row'>, { id, number }: Couple, members: readonly string[]): void {
    const registered = ActivityHeroCoupleData.inst.CoupleInfoMap[id] ?? [];
    const list = row.getChild('lst_two');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/couple_row.lst_two_item'>) => {
      const hero = Number(members[index]);
      const isOwned = !!HeroData.getHeroById(hero);
      const state = registered.includes(members[index]) ? Member.REGISTERED : isOwned ? Member.WAITS : Member.MISSING;
      item.name = `hero_${hero}`;
      item.setPage('c_type', state);
      item.showRedPoint(state === Member.WAITS);
      item.getChild('com_icon').url = ResConfig.getHeroHalfUrl(hero);
      item.text = heroName(hero);
      fillPrizes(item.getChild('lst_win'), number.split(';')[index], state === Member.REGISTERED);
      item.offAll(this);
      item.onClick(this, () => this.ItemAccessOrReward(id, hero, state));
    });
    list.numItems = members.length;
  }

  private ItemAccessOrReward(set: number, hero: number, state: Member): void {
    if (state === Member.REGISTERED) openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero });
    else if (state === Member.WAITS) ActivityHeroCoupleLogic.sendGetLOLReward(ONE_HERO, set, hero);
    else {
      const soul = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul;
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(soul) });
    }
  }

  private drawMissions(): void {
    const data = ActivityHeroCoupleData.inst;
    const aims = CoupleAimTMArrSort(data.CoupleAimTMArr, data);
    const list = this.view.getChild('lst_answer');
    list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
      this.MissionRenderer(item, aims[index]),
    );
    list.numItems = aims.length;
  }

  private MissionRenderer(item: UiOf<'Activity/target_row'>, aim: Aim): void {
    const { state = 0, reachNum = 0 } = ActivityHeroCoupleData.inst.CoepleMission[aim.id] ?? {};
    const status = state === MISSION_CLAIMED ? CLAIMED : Number(reachNum) >= goalOf(aim) ? CLAIMABLE : WAITING;
    item.name = `aim_${aim.id}`;
    item.setPage('c_state', status);
    item.getChild('text_title').text = ComFunConfig.formateTitleByMissionType({
      missiontype: aim.missiontype,
      lan: aim.language,
      target: aim.type,
    });
    item.getChild('text_des').text = `(${ComFunConfig.frameColorCurrAndNeed(Number(reachNum), goalOf(aim))})`;
    fillRewards(item.getChild('lst_item'), aim.rewards);
    const go = () => ManageBasis.PanelManage.Jump(aim.panel, aim.pl_param, this);
    drawStateButton(item.getChild('btn_ok'), status, { go }, () =>
      ActivityHeroCoupleLogic.sendGetMissionReward(MISSION_REWARD, aim.id),
    );
  }
}
