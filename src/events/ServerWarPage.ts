import { ComFunConfig } from '../core/ComFunConfig';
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
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { ScoreInfo } from '../fieldmap/ScoreInfo';
import type { Family } from '../fieldmap/sides';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { type FlagOf, showServerFlag } from '../pvp/serverFlag';
import { Page } from '../ui/framework/Page';
import { medalPage } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { countDown } from './warTimes';

const SIDES = [1, 2, 3, 4] as const;
const COLUMNS = [1, 2, 3, 4, 5, 6] as const;
const SCORE_FIELDS = ['ownScore', 'battleScore', 'collectScore', 'boxNum', 'holyGrailScore', 'hunterScore'] as const;
const MEDALS = 3;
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
  event: number;
  picture: string;
  family: Family;
  awards: number;
  /** Field `param` for the window with all rewards of the war (`DYNASTY_RANKING_REWARD`). */
  prizes: string;
  news: readonly GameEventType[];
  help(): TextId;
  isHeld(): boolean;
  hasBegun(): boolean;
  contestants(): readonly Contestant[];
  atPlace(place: number): Contestant | null;
  flagOf(one: Contestant): string;
  flagType: FlagOf;
  withTag: boolean;
  start(): number;
  end(): number;
  closes(): number;
  ask(): void;
}

/** Page of a war between servers: the participants, the time, the rewards, and the scores of the last war. */
export class ServerWarPage extends Page<'AcEvent/Com_KingWar'> {
  private state = State.AHEAD;
  private players: ScoreInfo[] = [];

  constructor(private readonly war: ServerWar) {
    super('AcEvent/Com_KingWar');
    const { view } = this;
    const scores = view.getChild('com_list');
    view.getChild('lod_pic').url = war.picture;
    view.getChild('com_rank').getChild('lst_paiming1').setRenderer(this, this.drawPlace);
    scores.getChild('lis_kingwar').setRenderer(this, this.drawPlayer);
    scores.setPage('scope', war.family - 1);
    this.heads.forEach((head, i) => head.onClick(this, () => this.doResort(i)));
    view
      .getChild('btn_more')
      .onClick(this, () => openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD, { param: war.prizes }));
    view.getChild('btn_go').onClick(this, () => showMap(SceneType.HEGEMONY));
    const help = view.getChild('btn_help');
    help.onClick(this, () =>
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        str: TemplateReader.getLanguageById(war.help()),
        button: help,
      }),
    );
  }

  override onDisplay(): boolean {
    super.onDisplay();
    for (const type of this.war.news) GameEventManager.on(type, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.DYNASTY_HISSCORE_UPDATE, this, this.showScores);
    this.players = [];
    this.drawScores();
    this.askScores();
    this.update();
    return true;
  }

  private currentState(): State {
    if (!this.war.isHeld()) return State.NONE;
    return CharData.time > this.war.end() ? State.OVER : State.AHEAD;
  }

  private update(): void {
    const { view, war } = this;
    this.state = this.currentState();
    const row = TemplateReader.getTemplateById(TemplateReader.EVENT, war.event);
    view.setPage('c_state', this.state);
    view.getChild('title').text = row?.name ?? '';
    const sides = war.contestants();
    SIDES.forEach((side, i) => this.showSide(view.getChild(`btn_legion${side}`), sides[i]));
    fillRewards(view.getChild('lst_item'), row?.rewards);
    const places = view.getChild('com_rank').getChild('lst_paiming1');
    places.numItems = TemplateReader.getRankAwardArr(war.awards)?.length ?? 0;
    this.tick();
  }

  private nameOf = ({ serverId }: Contestant): string =>
    CrossServerLogic.inst.getServiceName(serverId, this.war.withTag);

  private showSide(side: UiOf<'AcEvent/war_side'>, one: Contestant | undefined): void {
    side.setPage('show', 1);
    showServerFlag(side.getChild('com_slot'), one ? this.war.flagOf(one) : '', this.war.flagType);
    side.getChild('text_name').text = one ? this.nameOf(one) : '';
  }

  private drawPlace(index: number, item: UiOf<'AcEvent/Com_KingWar.com_rank.lst_paiming1_item'>): void {
    const one = this.war.atPlace(index + 1);
    item.setPage('c_own', one?.serverId === CrossServerLogic.inst.getOwnServiceID());
    item.setPage('c_bg', index % 2);
    item.setPage('c_num', medalPage(index + 1));
    item.getChild('text_num').text = String(index + 1);
    item.getChild('text_name').text = one ? this.nameOf(one) : TemplateReader.getLanguageById(Text.NONE_YET);
    fillRewards(item.getChild('lst_rewards'), TemplateReader.getRankAward(this.war.awards, index + 1));
  }

  private tick(): void {
    const { view, war } = this;
    const state = this.currentState();
    if (state !== this.state) {
      if (state === State.OVER) {
        war.ask();
        this.askScores();
      }
      this.update();
      return;
    }
    const now = CharData.time;
    const isOn = state !== State.NONE && war.hasBegun() && now >= war.start() && now <= war.end();
    const text = state === State.NONE ? '' : countDown(now, war.start(), war.end(), war.closes());
    for (const name of ['text_time', 'text_time1'] as const) view.getChild(name).text = text;
    const go = view.getChild('btn_go');
    go.text = TemplateReader.getLanguageById(Text.TO_WAR);
    go.enabled = isOn;
    go.showRedPoint(isOn);
  }

  // Scores of the last war

  private askScores(): void {
    ResouMapLogic.sendGetFactionKingHisScore(this.war.family);
  }

  private showScores(): void {
    // The scores begin with round 1: round 0 holds the war that the player has watched last, which may have been
    // another kind of war.
    this.players = ResouMapData.getScoreInfoArr(1, Math.max(1, ResouMapData.ScoreHisArr.length));
    for (const head of this.heads) head.setPage('status', 0);
    this.drawScores();
  }

  private drawScores(): void {
    const scores = this.view.getChild('com_list');
    scores.setPage('type', this.players.length ? 1 : 0);
    scores.getChild('lis_kingwar').numItems = this.players.length;
  }

  private get heads() {
    const scores = this.view.getChild('com_list');
    return COLUMNS.map((column) => scores.getChild(`com_player_rank${column}`));
  }

  private doResort(index: number): void {
    const { heads } = this;
    const isFalling = heads[index].getController('status').selectedIndex !== 1;
    heads.forEach((head, i) => head.setPage('status', i === index ? (isFalling ? 1 : 2) : 0));
    const key = SCORE_FIELDS[index];
    this.players = [...this.players].sort((a, b) => (isFalling ? b[key] - a[key] : a[key] - b[key]));
    this.drawScores();
  }

  private drawPlayer(index: number, item: UiOf<'AcEvent/Com_KingWar.com_list.lis_kingwar_item'>): void {
    const row = this.players[index];
    item.setPage('c_bg', index % 2);
    item.setPage('my', row.playerUid === CharData.playerUid);
    item.setPage('c_num', Math.min(index, MEDALS + 1));
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_player_name').text = row.playerName;
    const { inst } = CrossServerLogic;
    const flag = inst.isCrossService() ? inst.ServerFlagMap.get(String(row.factionUid))?.flag : '';
    item.getChild('lod_flag').url = flag ? `ui://Common/${flag}` : '';
    COLUMNS.forEach(
      (column, i) => (item.getChild(`text_player_rank${column}`).text = ComFunConfig.frameValue2(row[SCORE_FIELDS[i]])),
    );
  }
}
