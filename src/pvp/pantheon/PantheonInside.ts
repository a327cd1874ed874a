import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { itemRow } from '../../items/itemRow';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { showChallengeButton } from '../../pve/challengeTasks/challengeButton';
import { VipData } from '../../shop/vip/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ArenaLogic } from '../arena/ArenaLogic';
import { HeroFigures } from '../HeroFigures';
import { PantheonData, type PantheonRankClass } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { showTempleRank } from './templeRows';
import { openTempleTeam, isTeamAllowed } from './templeTeam';

type Team = Reply<'ProtoTemple_TempleGetTempleEmbattleInfoReq'>;

const { API } = Proto;
const { COMBAT_TYPE_PANTHEON: BATTLE_TYPE } = BattleType;
const OPENS_AGAIN_TEXT = 701035;
const HERO_PLACES = [1, 2, 3, 4, 5] as const;
const FIGURE_SCALE = 0.9;
/** Value used instead of a hero's id: removes the figure from its place. */
const NO_FIGURE = 0;
/** Messages that may change the ranking, the player's team, his duels left or the worship. */
const REFRESH_MESSAGES = [
  API.ProtoTemple_TempleGetTempleRankInfoReq,
  API.ProtoTemple_TempleGetTempleBaseInfoReq,
  API.ProtoTemple_TempleBattleReq,
  API.ProtoTemple_TempleWorshipReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
];

/** States of a temple, and pages of the controller `c_state`. */
enum TempleState {
  OPEN,
  HAS_WINNER,
  NO_WINNER,
}

/**
 * One temple of the pantheon. While it is open, the player chooses a team that meets the temple's rule, and fights
 * duels for a place in the ranking; afterwards he can worship the winner.
 *
 * `tick` follows the state of the temple. As soon as there is a winner, it requests his heroes, and `onWinnerTeam`
 * shows them. All other changes only call `update`, which draws the window.
 */
export class PantheonInside extends QF_Dialog<'Arena/PantheonInside'> {
  /** Number of the temple, from 1. */
  private temple = 1;
  /** State that the window shows. `tick` keeps it up to date. */
  private state = TempleState.OPEN;
  /** The team of the first player in the ranking; null until the temple has closed and the server has sent it. */
  private winner: Team | null = null;
  private readonly figures = new HeroFigures(FIGURE_SCALE);

  constructor() {
    super('Arena/PantheonInside');
    const { view } = this;
    const buyAttempts = () => openPanel(P.COMMON_BUY_COUNT, { nPurchaseID: BATTLE_TYPE });
    view.getChild('btn_buildTeam').onClick(this, () => openTempleTeam(this.row, { attacks: false }));
    view.getChild('btn_battle').onClick(this, () => {
      if (!PantheonData.inst.getChallengeTimes()) buyAttempts();
      else if (!isTeamAllowed(this.row)) openTempleTeam(this.row, { attacks: true });
      else PantheonLogic.sendMatchBattleTeam();
    });
    view.getChild('com_playtimes').getChild('btn_add2').onClick(this, buyAttempts);
    view.getChild('btn_praise1').onClick(this, () => PantheonLogic.sendWorship(this.temple));
    view.getChild('btn_report').onClick(this, () => ArenaLogic.sendReport(BATTLE_TYPE, this.temple));
    view
      .getChild('com_rank')
      .getChild('btn_expand')
      .onClick(this, () => openPanel(P.PANTHEON_RANK, { tab: this.temple }));
  }

  /** Shows the temple `record.tab`; temples count from 1. */
  override onDisplay(record: ComPublicData): boolean {
    if (record.tab < 1) return false;
    super.onDisplay(record);
    this.temple = record.tab;
    this.state = this.currentState;
    this.winner = null;
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleEmbattleInfoReq, this, this.onWinnerTeam);
    for (const code of REFRESH_MESSAGES) GameEventManager.onMsg(code, this, this.update, []);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_PANTHEON);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    this.tick();
    this.update();
    // Other players' duels may have changed the ranking since the last request.
    PantheonLogic.sendGetTempleRankInfo();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
  }

  private get row() {
    return TemplateReader.getTemplateById(TemplateReader.PANTHEON, this.temple);
  }

  /** The player with the first place in the temple. */
  private get leader(): PantheonRankClass | undefined {
    return PantheonData.inst.ranking(this.temple)[0];
  }

  private get currentState(): TempleState {
    const isOpen = !PantheonData.inst.getPantheonEnd(this.temple);
    if (isOpen) return TempleState.OPEN;
    return this.leader ? TempleState.HAS_WINNER : TempleState.NO_WINNER;
  }

  /** Called every second: shows how long the temple is open and when it opens again, and follows its state. */
  private tick(): void {
    const { view, temple, leader, state: previousState } = this;
    const { inst } = PantheonData;
    const countdown = (text: TextId, seconds: number) =>
      TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(Math.ceil(seconds)));
    view.getChild('text_time').text = countdown(Text.ENDS_IN, inst.getPantheonEndTime(temple));
    view.getChild('text_nextTime').text = countdown(OPENS_AGAIN_TEXT, inst.getPantheonNewTime(temple));

    this.state = this.currentState;
    view.setPage('c_state', this.state);
    const isOpen = this.state === TempleState.OPEN;
    const hasJustClosed = previousState === TempleState.OPEN && !isOpen;
    // The last duels may have changed the ranking.
    if (hasJustClosed) PantheonLogic.sendGetTempleRankInfo();

    // When the temple is closed, the first player of its ranking is the winner, whose heroes stand there. The server
    // sends these only on request.
    const isWinnerKnown = !!leader && num(this.winner?.playerUid) === leader.playerUid;
    const opensWindow = false;
    if (!isOpen && leader && !isWinnerKnown)
      PantheonLogic.sendGetTempleEmbattleInfo(temple, leader.playerUid, opensWindow);

    if (this.state !== previousState) this.update();
  }

  /** Receives a player's team, and shows it if he is the winner. */
  private onWinnerTeam(team: Team): void {
    const isWinner = num(team.playerUid) === this.leader?.playerUid;
    if (!isWinner) return;
    this.winner = team;
    this.update();
  }

  /** Shows the ranking, the prize, the player's duels left, and the winner's heroes. */
  private update(): void {
    const { view, temple, row } = this;
    showTempleRank(view.getChild('com_rank'), temple);
    view.getChild('lod_title').url = ResConfig.getPantheonCityIcon2(temple);

    // What the winner of this temple gets: a reward and a portrait frame.
    const [reward] = splitList(TemplateReader.getRankAward(row?.rankType ?? 0, 1));
    if (reward) ComSlot.setComSlot(view.getChild('btn_reward'), reward);
    else ComSlot.clear(view.getChild('btn_reward'));
    // A reward is "type:item:count".
    view.getChild('text_reward').text = itemRow(reward?.split(':')[1])?.desc ?? '';
    view.getChild('lod_headFrame').url = ResConfig.getHeroFrameTitle(row?.headFrame ?? 0);

    this.showAttempts();
    // While the temple is open, the player's own figure stands there.
    const isOpen = this.state === TempleState.OPEN;
    this.figures.show(view.getChild('lod_spineMy'), isOpen ? CharData.getHeadId : NO_FIGURE);
    this.showWinner();
  }

  /** Shows how many duels the player can still fight today. If there are none, he can buy more. */
  private showAttempts(): void {
    const attemptsLeft = PantheonData.inst.getChallengeTimes();
    const attempts = this.view.getChild('com_playtimes');
    attempts.getChild('title_arena').text = TemplateReader.getLanguageById2(
      Text.ATTEMPTS_OF,
      attemptsLeft,
      VipData.getFreeValue(BATTLE_TYPE),
    );
    attempts.getChild('btn_add2').visible = !attemptsLeft;
    this.view.getChild('btn_battle').showRedPoint(attemptsLeft > 0);
  }

  /** Shows the winner with his heroes, and whether the player can still worship him. */
  private showWinner(): void {
    const { view, winner } = this;
    const { inst } = PantheonData;
    const canWorship = inst.IsNotWorshippedIdx(this.temple);
    view.getChild('text_name').text = winner ? LegionData.getLegName(winner.name, winner.factionUid) : '';
    view.getChild('btn_praise').title = String(inst.worshipMap.get(this.temple)?.WorshipNum ?? 0);
    view.getChild('btn_praise1').enabled = canWorship;
    view.getChild('btn_praise1').showRedPoint(canWorship);
    for (const place of HERO_PLACES)
      this.figures.show(view.getChild(`lod_hero${place}`), winner?.info[place - 1]?.heroId ?? 0);
  }
}
