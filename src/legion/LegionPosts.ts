import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { GameDataConfig } from '../core/GameDataConfig';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { splitPlaces } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiList } from '../engine/ui/UiList';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { CityData } from '../worldmap/CityData';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';
import type { LegionMemberData } from './LegionMemberData';
import { openMember } from './memberActions';
import { ProfileFor } from '../social/PlayerInfosData';
import { Job, seatHolders, SeatKind, seatsOf, JobSystem } from './postRules';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { BubblePosition } from '../ui/widgets/CommonBoxReviewData';
import { LeginJobInfoData } from './LeginJobInfoData';

const NEXT_WAGE_TEXT = 601332;
const LEADER_ONLY_TEXT = 601354;
const NEXT_CHANGE_TEXT = 601355;
const ASK_CHANGE_TEXT = 601356;
/** Names of the ways to fill posts (`JobSystem`), which count from 1. */
const SYSTEM_TEXTS: readonly TextId[] = [601351, 601352];
const HELP_TEXT = 9900146;

/** Seats (places) of a post that are for the members with the most power, or for those with the most contribution. */
interface SeatGroup {
  job: Job;
  kind: SeatKind;
  /** Number of these seats in `contestWait`. */
  contestKind: number;
}
/** The lists in the view that show the seats of each post. */
const SEAT_LISTS = {
  list_gx_tu: { job: Job.LEADER, kind: SeatKind.CONTRIBUTION, contestKind: 0 },
  list_gx_fu: { job: Job.DEPUTY, kind: SeatKind.CONTRIBUTION, contestKind: 1 },
  list_zl_fu: { job: Job.DEPUTY, kind: SeatKind.POWER, contestKind: 2 },
  list_gx_jy: { job: Job.CAPTAIN, kind: SeatKind.CONTRIBUTION, contestKind: 3 },
  list_zl_jy: { job: Job.CAPTAIN, kind: SeatKind.POWER, contestKind: 4 },
} satisfies Record<string, SeatGroup>;
const SEAT_LIST_NAMES = Object.keys(SEAT_LISTS) as (keyof typeof SEAT_LISTS)[];
/** Pages of the controller `state` of a seat. */
enum SeatPage {
  HELD = 1,
  VACANT,
  /** At another reputation level than the legion's own, seats have no holders. */
  OTHER_FAME,
}

/** Pages of the controller `state`: the shown reputation level, compared with the legion's own. */
enum ShownFame {
  OWN,
  HIGHER,
  LOWER,
}
/** Pages of the controller `state` in the list of reputation levels. */
enum FamePage {
  PASSED,
  NEXT,
  OWN,
  LATER,
}
/** Pages of the controller `c_fun` of the wage. */
enum WagePage {
  CLAIMABLE,
  LATER,
  NONE,
}

type Fame = TableRows['FACTION_FAME'];
/** A seat of a post, in the fields of the window that opens for it. */
type Seat = Pick<LeginJobInfoData, 'selectJobTitle' | 'selectJobType' | 'selectJobSite' | 'selectJobNum'>;

/**
 * The posts of the legion, a tab of the page `LegionMember`. Each post has some seats, which a member can hold; half of
 * them are for the members with the most power, the others for those with the most contribution. Posts pay a daily
 * wage.
 *
 * The wages depend on the legion's reputation level ("fame"), which it gets by its cities. The player can also look at
 * other levels (`viewFame`). Then the seats have no holders and only show the benefits of their post.
 *
 * The page calls `open`, then `update` after each change, and `updateWage` every second.
 */
export class LegionPosts {
  /** Index of the shown reputation level. */
  private fameIndex = 0;

  /** `updatePage` redraws the page that contains the posts. */
  constructor(
    private readonly view: UiOf<'Legion/LegionMember'>,
    private readonly updatePage: () => void,
  ) {
    const { posts } = this;
    posts.getChild('btn_box').onClick(this, this.claimOrShowWage);
    posts.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, posts.getChild('btn_help')));
    posts.getChild('btn_infor').onClick(this, () => openPanel(P.LEGION_MEMBER_JOBUP, { tab: this.fameIndex + 1 }));
    const waysToFillPosts = posts.getChild('list_zhili');
    waysToFillPosts.setRenderer(this, drawSystem);
    waysToFillPosts.on('clickitem', this, () => this.chooseSystem(waysToFillPosts.selectedIndex + 1));
    const reputationLevels = view.getChild('lis_fame');
    reputationLevels.setRenderer(this, this.drawFame);
    reputationLevels.on('clickitem', this, (item: { data: number }) => this.viewFame(item.data));
  }

  /** Called when the page opens: shows the legion's own reputation level. */
  open(): void {
    this.viewFame(CityData.getFameID() || 1);
    this.view.getChild('lis_fame').scrollToView(this.fameIndex);
  }

  /** Shows the seats and the wage at the chosen reputation level, and how the legion fills its posts. */
  update(): void {
    const { view, posts } = this;
    const { inst } = LegionData;
    const systems = posts.getChild('list_zhili');
    systems.numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_TYPE).length;
    // The ways to fill posts are numbered from 1.
    systems.selectedIndex = inst.m_nJobGetType - 1;

    posts.getChild('btn_box').setPage('boxType', sizeOfWageChest());
    for (const name of SEAT_LIST_NAMES) this.drawSeats(posts.getChild(name), SEAT_LISTS[name]);
    view.getChild('lis_fame').numItems = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME).length;
    posts.getChild('text_limited').text = this.fame ? fameProgress(this.fame) : '';
  }

  /** Lists the seats of a post with their holders. `kind` says what members need most for them: power or contribution. */
  private drawSeats(list: UiList, { job, kind, contestKind }: SeatGroup): void {
    const holders = holdersOf(job, kind);
    list.itemRenderer = (index, item: UiOf<'Legion/seat'>) => {
      const seat = { selectJobTitle: job, selectJobType: kind, selectJobSite: index + 1, selectJobNum: contestKind };
      this.drawSeat(item, seat, holders[index]);
    };
    list.numItems = holders.length;
  }

  /** Draws a seat with its holder. Seats at another reputation level than the legion's own are empty. */
  private drawSeat(item: UiOf<'Legion/seat'>, seat: Seat, holder: LegionMemberData | undefined): void {
    const { isOwnFameShown } = this;
    const shownHolder = isOwnFameShown ? holder : undefined;
    const pageAtOwnFame = holder ? SeatPage.HELD : SeatPage.VACANT;
    const titleAtOwnFame = holder ? holderName(holder) : TemplateReader.getLanguageById(Text.NOBODY_YET);
    item.name = `seat_${seat.selectJobSite}`;
    item.setPage('state', isOwnFameShown ? pageAtOwnFame : SeatPage.OTHER_FAME);
    if (shownHolder) PlayerHeadFrameLogic.showHeadOf(item.getChild('com_userhead'), shownHolder.m_strHead);
    item.getChild('text_name').text = isOwnFameShown ? titleAtOwnFame : '';
    // Shows the badges of the holder's VIP membership on the publishing platform.
    ComFunConfig.updateBlueVipObj(item, shownHolder?.nKXBlueStr);
    item.offAll(this);
    item.onClick(this, () => this.pressSeat(holder?.m_nUID ?? 0, seat));
  }

  /** Opens the profile of a seat's holder. For a vacant seat, shows the benefits of the post and a button to fill it. */
  private pressSeat(holderUid: number, seat: Seat): void {
    const { selectJobTitle: post } = seat;
    const reputationLevel = this.fameIndex + 1;
    // At another reputation level than the legion's own, seats only show the benefits of their post.
    const isOtherLevel = !this.isOwnFameShown;
    if (isOtherLevel) openPanel(P.LEGION_MEMBER_JOBINFO, { selectJobTitle: post, fame: reputationLevel });
    else if (!holderUid) openPanel(P.LEGION_MEMBER_JOBINFO, { ...seat, fame: reputationLevel, isChangeJob: true });
    else if (post === Job.LEADER) openMember(holderUid, { selectChange: ProfileFor.LEADER });
    else {
      // In the profile, the player can appoint another member or compete for the seat.
      const areAppointed = LegionData.inst.m_nJobGetType === JobSystem.APPOINTMENT;
      openMember(holderUid, { ...seat, selectChange: areAppointed ? ProfileFor.APPOINTMENT : ProfileFor.CONTEST });
    }
  }

  /** Lets the leader change how the legion fills its posts, if the last change is long enough ago. */
  private chooseSystem(system: JobSystem): void {
    const { inst } = LegionData;
    const pauseSeconds = numberSetting(Setting.JOB_SYSTEM_PAUSE);
    const secondsToWait = Math.ceil(inst.m_nChangeJobGetTypeTime + pauseSeconds - CharData.time);
    if (inst.ownJob !== Job.LEADER) prompt(LEADER_ONLY_TEXT);
    else if (secondsToWait > 0) prompt(NEXT_CHANGE_TEXT, ComFunConfig.frameTime(secondsToWait));
    else
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(
          ASK_CHANGE_TEXT,
          Math.floor(pauseSeconds / DAY),
          TemplateReader.getLanguageById(SYSTEM_TEXTS[system - 1]),
        ),
        okHandler: Callback.of(null, () => LegionLogic.sendChangeJobGetType(system)),
      });
    // The tap has selected the new way. The list shows it only after the server has confirmed the change.
    this.posts.getChild('list_zhili').selectedIndex = inst.m_nJobGetType - 1;
  }

  // Reputation levels and the daily wage

  /** Shows the posts and wages at a reputation level. Levels count from 1. */
  private viewFame(level: number): void {
    this.fameIndex = Math.max(0, level - 1);
    this.posts.setPage('state', compareWithOwnFame(level));
    this.updatePage();
  }

  private drawFame(index: number, item: UiOf<'Legion/fame_row'>): void {
    const fame = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[index];
    const page = famePage(fame.id);
    item.data = fame.id;
    item.setPage('button', index === this.fameIndex);
    item.setPage('state', page);
    item.getChild('tltle').text = fame.fame;
    if (page === FamePage.NEXT) item.getChild('text_jin').text = fameProgress(fame);
  }

  /** Claims today's wage. If it cannot be claimed, shows what the player's post earns at the shown reputation level. */
  private claimOrShowWage(): void {
    if (this.pageOfWage === WagePage.CLAIMABLE) {
      LegionLogic.sendGetJobSalary();
      return;
    }
    const post = LegionData.inst.ownJob as 1 | 2 | 3 | 4;
    openPanel(P.COMMON_BOXREVIEW, {
      reward: this.fame?.[`wages${post}`],
      ArrowState: BubblePosition.BELOW,
      BoxCom: this.posts.getChild('btn_box'),
    });
  }

  /** Shows whether the player can claim his wage now, and otherwise the time until he can. Called every second. */
  updateWage(): void {
    const { secondsUntilWage } = this;
    const chest = this.posts.getChild('btn_box');
    chest.setPage('c_fun', this.pageOfWage);
    chest.title =
      paysWages() && secondsUntilWage
        ? TemplateReader.getLanguageById2(NEXT_WAGE_TEXT, ComFunConfig.frameTime(secondsUntilWage))
        : '';
  }

  /** Seconds until the next wage. */
  private get secondsUntilWage(): number {
    return Math.max(0, LegionData.inst.m_nNextJobSalaryTime - CharData.time);
  }

  /** Whether the player can claim his wage now. At another reputation level than the legion's own, none is shown. */
  private get pageOfWage(): WagePage {
    if (!this.isOwnFameShown || !paysWages()) return WagePage.NONE;
    return this.secondsUntilWage ? WagePage.LATER : WagePage.CLAIMABLE;
  }

  private get posts() {
    return this.view.getChild('com_guanzhi');
  }

  /** The shown reputation level. */
  private get fame(): Fame | undefined {
    return TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[this.fameIndex];
  }

  /** Whether the legion's own reputation level is shown. */
  private get isOwnFameShown(): boolean {
    return this.posts.getController('state').selectedIndex === ShownFame.OWN;
  }
}

/** A legion without reputation pays no wages. */
const paysWages = (): boolean => CityData.getFameID() > 0;

/** The holders of a post's seats, by index. */
function holdersOf(job: Job, kind: SeatKind): (LegionMemberData | undefined)[] {
  const { m_aryMember, levelRow } = LegionData.inst;
  const members = m_aryMember.map((member) => ({
    member,
    job: member.m_nJob,
    kind: member.m_nJobType,
    site: member.m_nJobSite,
  }));
  const seatCount = seatsOf(levelRow?.jobnum ?? '', job);
  return seatHolders(members, job, kind, seatCount).map((holder) => holder?.member);
}

function compareWithOwnFame(level: number): ShownFame {
  const ownLevel = CityData.getFameID() || 1;
  if (level === ownLevel) return ShownFame.OWN;
  return level > ownLevel ? ShownFame.HIGHER : ShownFame.LOWER;
}

/** Size of the chest for today's wage: 4 for the leader, 1 for a member. */
function sizeOfWageChest(): number {
  const { isPostPaid, ownJob } = LegionData.inst;
  // If the previous holder of the post has got its wage today, the player gets only a member's wage.
  const paidPost = isPostPaid ? Job.MEMBER : ownJob;
  // The posts are numbered from 1, the leader's, to 4, a member's.
  return 1 + Job.MEMBER - paidPost;
}

function famePage(level: number): FamePage {
  const ownLevel = CityData.getFameID();
  if (level === ownLevel) return FamePage.OWN;
  if (level === ownLevel + 1) return FamePage.NEXT;
  return level > ownLevel ? FamePage.LATER : FamePage.PASSED;
}

/** The name of a seat's holder, in yellow if it is the player. */
const holderName = ({ m_nUID, m_strName }: LegionMemberData): string =>
  m_nUID === CharData.playerUid ? ComFunConfig.frameColor(m_strName, GameDataConfig.RGB_C_Yellow) : m_strName;

/** Draws a way to fill the legion's posts. The ways are numbered from 1. */
function drawSystem(index: number, item: UiOf<'Legion/LegionMember.com_guanzhi.list_zhili_item'>): void {
  item.name = `system_${index + 1}`;
  item.getChild('title').text = TemplateReader.getLanguageById(SYSTEM_TEXTS[index]);
}

/** Text for the number of cities that the legion has and needs for a reputation level. */
function fameProgress({ desc1, limited }: Fame): string {
  const heldCities = CityData.getLegionCityNum();
  const neededCities = Number(splitPlaces(limited)[1]);
  const colour =
    heldCities < neededCities ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
  return ComFunConfig.formate2(desc1, [colour, heldCities, neededCities]);
}
