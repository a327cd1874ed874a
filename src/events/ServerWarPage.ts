import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { showMap } from '../core/showMap';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { ResouMapData } from '../fieldmap/ResouMapData';
import type { Family } from '../fieldmap/sides';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { type FlagOf, showServerFlag } from '../pvp/season/serverFlag';
import { Page } from '../ui/framework/Page';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { LastWarScores } from './LastWarScores';
import { countDown } from './warTimes';

// Page of the event dialog for a war between servers. There are two such wars, and `EveServerWars.ts` says for each of
// them what is special about it (`ServerWar`). The page shows the servers that take part, when the fight takes place,
// the rewards for each rank, and the scores of the last war.
//
// `update` draws all this when the page opens, and whenever one of the events in `updateEvents` reports a change.
// `updateEachSecond` counts down, and notices when a war has ended.

const SIDES = [1, 2, 3, 4] as const;
/** Number of the group in which all servers fight. */
const ONLY_GROUP = 1;
/** State of the war. The values are the pages of the controller `c_state`. */
enum State {
  AHEAD,
  OVER,
  NONE,
}

interface Contestant {
  serverId: number;
  areaId?: number;
}

/** What the page needs to know about a war between servers. */
interface ServerWar {
  /** Id of the war in the table of events. */
  eventId: number;
  picture: string;
  /** Picture behind the whole page, if there is one. */
  background?: string;
  /** Kind of the war's map, which also selects the scores of the last war. */
  family: Family;
  /** Key `type` of the rewards for each rank, in the table `RANK_AWARD`. */
  rewardType: number;
  /** Field `param` for the window with all rewards of the war (`DYNASTY_RANKING_REWARD`). */
  rewardWindowParam: string;
  /** Events after which the page is drawn again. */
  updateEvents: readonly GameEventType[];
  help(): TextId;
  /** Whether there is such a war now, announced, running or over with its results still shown. */
  isHeld(): boolean;
  /** Whether the activity of the war has begun. The fight begins later, at `fightStart`. */
  hasActivityBegun(): boolean;
  contestants(): readonly Contestant[];
  /** The server that has reached this rank; null until the war is over. */
  atPlace(place: number): Contestant | null;
  flagOf(one: Contestant): string;
  flagType: FlagOf;
  /** Whether the names of the servers are shown with their tags. */
  withTag: boolean;
  fightStart(): number;
  fightEnd(): number;
  /** Time until which the results are shown. */
  resultsEnd(): number;
  /** Requests the servers that take part. After the war, the reply contains their ranks. */
  requestServers(): void;
}

/** Page of a war between servers. */
export class ServerWarPage extends Page<'AcEvent/Com_KingWar'> {
  /** The state that is shown. `updateEachSecond` compares it with `currentState`. */
  private state = State.AHEAD;
  private readonly lastScores: LastWarScores;

  constructor(private readonly war: ServerWar) {
    super('AcEvent/Com_KingWar');
    this.lastScores = new LastWarScores(this.view.getChild('com_list'), war.family);
    const { view } = this;
    view.getChild('lod_pic').url = war.picture;
    view.getChild('lod_bg').url = war.background ?? '';
    view.getChild('com_rank').getChild('lst_paiming1').setRenderer(this, this.drawPlace);
    view
      .getChild('btn_more')
      .onClick(this, () => openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD, { param: war.rewardWindowParam }));
    view.getChild('btn_go').onClick(this, () => showMap(SceneType.HEGEMONY));
    const help = view.getChild('btn_help');
    help.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById(war.help()),
        button: help,
      }),
    );
  }

  /** Shows the war, and requests the scores of the last one. */
  override onDisplay(): boolean {
    super.onDisplay();
    for (const type of this.war.updateEvents) GameEventManager.on(type, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateEachSecond);
    GameEventManager.on(GameEventType.DYNASTY_HISSCORE_UPDATE, this, this.showScores);
    this.lastScores.clear();
    this.lastScores.request();
    this.update();
    return true;
  }

  /** Shows the servers that take part, and the rewards for each rank. */
  private update(): void {
    const { view, war } = this;
    this.state = this.currentState();
    const row = TemplateReader.getTemplateById(TemplateReader.EVENT, war.eventId);
    view.setPage('c_state', this.state);
    view.getChild('title').text = row?.name ?? '';
    const servers = war.contestants();
    SIDES.forEach((side, i) => this.showSide(view.getChild(`btn_legion${side}`), servers[i]));
    fillRewards(view.getChild('lst_item'), row?.rewards);
    const ranking = view.getChild('com_rank').getChild('lst_paiming1');
    ranking.numItems = TemplateReader.getRankAwardArr(war.rewardType)?.length ?? 0;
    this.showCountdown();
  }

  /** Called when the scores of past wars have arrived. */
  private showScores(): void {
    // The scores begin with round 1: round 0 holds the war that the player has watched last, which may have been
    // another kind of war.
    const latestRound = Math.max(1, ResouMapData.ScoreHisArr.length);
    this.lastScores.show(ResouMapData.getScoreInfoArr(ONLY_GROUP, latestRound));
  }

  private nameOf = ({ serverId }: Contestant): string =>
    CrossServerLogic.inst.getServiceName(serverId, this.war.withTag);

  private showSide(side: UiOf<'AcEvent/war_side'>, server: Contestant | undefined): void {
    side.setPage('show', true);
    showServerFlag(side.getChild('com_slot'), server ? this.war.flagOf(server) : '', this.war.flagType);
    side.getChild('text_name').text = server ? this.nameOf(server) : '';
  }

  /** Draws a rank with its rewards, and after the war the server that has reached it. */
  private drawPlace(index: number, item: UiOf<'AcEvent/Com_KingWar.com_rank.lst_paiming1_item'>): void {
    const rank = index + 1;
    const server = this.war.atPlace(rank);
    item.setPage('c_own', server?.serverId === CrossServerLogic.inst.getOwnServiceID());
    item.setPage('c_bg', index % 2);
    item.setPage('c_num', medalPage(rank));
    item.getChild('text_num').text = String(rank);
    item.getChild('text_name').text = server ? this.nameOf(server) : TemplateReader.getLanguageById(Text.NONE_YET);
    fillRewards(item.getChild('lst_rewards'), TemplateReader.getRankAward(this.war.rewardType, rank));
  }

  /** Updates the countdown. When a war is announced or over, redraws the page and, after a war, requests its results. */
  private updateEachSecond(): void {
    const state = this.currentState();
    if (state === this.state) {
      this.showCountdown();
      return;
    }
    if (state === State.OVER) {
      this.war.requestServers();
      this.lastScores.request();
    }
    this.update();
  }

  private currentState(): State {
    if (!this.war.isHeld()) return State.NONE;
    return CharData.time > this.war.fightEnd() ? State.OVER : State.AHEAD;
  }

  /** Shows the time until the fight begins or ends. The player can join it only in this time. */
  private showCountdown(): void {
    const { view, war } = this;
    const now = CharData.time;
    const hasWar = this.state !== State.NONE;
    const isFighting = hasWar && war.hasActivityBegun() && now >= war.fightStart() && now <= war.fightEnd();
    const countdown = hasWar ? countDown(now, war.fightStart(), war.fightEnd(), war.resultsEnd()) : '';
    for (const name of ['text_time', 'text_time1'] as const) view.getChild(name).text = countdown;
    const go = view.getChild('btn_go');
    go.text = TemplateReader.getLanguageById(Text.TO_WAR);
    go.enabled = isFighting;
    go.showRedPoint(isFighting);
  }
}
