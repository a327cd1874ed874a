/*
 * Shows one temple and switches between its open, won and unwon states. The one-second `tick`
 * picks the page of `c_state`, and `update` fills in the rewards, attempts, figures and winner
 * from `PantheonData`. Clicks go out as requests through `PantheonLogic`; the replies return as
 * events that lead to `update`, or to `onWinnerTeam` for the winner's heroes. The selected page of
 * `c_state` also serves as the memory of the previous state, so `tick` has to run before `update`
 * when the window opens.
 */
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import type { ComPublicData } from '../core/ComPublicData';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { BanLogic } from '../hero/teams/BanLogic';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { itemRow } from '../items/itemRow';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showChallengeButton } from '../pve/challengeTasks/challengeButton';
import { VipData } from '../shop/VipData';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ArenaLogic } from './ArenaLogic';
import { HeroFigures } from './HeroFigures';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { showTempleRank } from './templeRows';

type Team = Reply<'ProtoTemple_TempleGetTempleEmbattleInfoReq'>;

const { API } = Proto;
const { COMBAT_TYPE_PANTHEON: BATTLE_TYPE } = BattleType;
const OPENS_AGAIN_TEXT = 701035;
/**
 * These three numbers are page indexes of `c_state`: they are passed to `setPage` and compared
 * with `selectedIndex`, so they must keep the order of the pages.
 */
const OPEN = 0;
const HAS_WINNER = 1;
const NO_WINNER = 2;
const HERO_PLACES = [1, 2, 3, 4, 5];

/** One temple. While it is open, the player can fight there; afterwards he can worship its winner. */
export class PantheonInside extends QF_Dialog<'Arena/PantheonInside'> {
  private temple = 1;
  private winner: Team | null = null;
  private readonly figures = new HeroFigures(0.9);

  constructor() {
    super('Arena/PantheonInside');
    const { view } = this;
    const buy = () => openPanel(P.COMMON_BUY_COUNT, { nPurchaseID: BATTLE_TYPE });
    view.getChild('btn_buildTeam').onClick(this, this.setTeam, [false]);
    view.getChild('btn_battle').onClick(this, () => {
      // The order of the tests matters: without attempts the purchase comes first, and an
      // unsuitable team opens the team window with `attacks` set, so that the search follows once
      // the team is saved.
      if (!PantheonData.inst.getChallengeTimes()) buy();
      else if (!this.isTeamAllowed) this.setTeam(true);
      else PantheonLogic.sendMatchBattleTeam();
    });
    view.getChild('com_playtimes').getChild('btn_add2').onClick(this, buy);
    // The temple is read at the moment of the click, because `onDisplay` sets it after the
    // constructor has run.
    view.getChild('btn_praise1').onClick(this, () => PantheonLogic.sendWorship(this.temple));
    view.getChild('btn_report').onClick(this, () => ArenaLogic.sendReport(BATTLE_TYPE, this.temple));
    view
      .getChild('com_rank')
      .getChild('btn_expand')
      .onClick(this, () => openPanel(P.PANTHEON_RANK, { tab: this.temple }));
  }

  override onDisplay(record: ComPublicData): boolean {
    // Refuses a tab that names no temple before any listener is registered or any field is
    // changed.
    if (record.tab < 1) return false;
    super.onDisplay(record);
    this.temple = record.tab;
    // If the same player leads both the previous and the new temple, `tick` would see a matching
    // uid and never request the team of the new one.
    this.winner = null;
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleEmbattleInfoReq, this, this.onWinnerTeam);
    for (const code of [
      API.ProtoTemple_TempleGetTempleRankInfoReq,
      API.ProtoTemple_TempleGetTempleBaseInfoReq,
      API.ProtoTemple_TempleBattleReq,
      API.ProtoTemple_TempleWorshipReq,
      API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
    ])
      GameEventManager.onMsg(code, this, this.update, []);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_PANTHEON);
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    // Must come before `update`, which reads the page set here to decide whether the player's own
    // hero is shown.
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

  private get ranking() {
    return PantheonData.inst.ranking(this.temple);
  }

  private tick(): void {
    const { view } = this;
    const { inst } = PantheonData;
    // An empty ranking after the end gives 2; once a row has arrived, the next tick gives 1 and
    // then requests that player's team.
    const state = !inst.getPantheonEnd(this.temple) ? OPEN : this.ranking.length ? HAS_WINNER : NO_WINNER;
    // Has to be read before `setPage`, or the change of state could not be noticed below.
    const previousState = view.getController('c_state').selectedIndex;
    view.setPage('c_state', state);
    // Rounds up, so 59.2 seconds are shown as 60 and the display does not reach zero early.
    const time = (seconds: number) => ComFunConfig.frameTime(Math.ceil(seconds));
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      Text.ENDS_IN,
      time(inst.getPantheonEndTime(this.temple)),
    );
    view.getChild('text_nextTime').text = TemplateReader.getLanguageById2(
      OPENS_AGAIN_TEXT,
      time(inst.getPantheonNewTime(this.temple)),
    );
    // The contest has just ended, so the ranking held here may lack the last duels.
    if (previousState === OPEN && state !== OPEN) PantheonLogic.sendGetTempleRankInfo();
    // Tested again on every tick until the stored team belongs to the first player in the ranking,
    // which also covers a change of leader. The `false` keeps the team panel from being opened by
    // the reply.
    if (state === HAS_WINNER && num(this.winner?.playerUid) !== this.ranking[0].playerUid)
      PantheonLogic.sendGetTempleEmbattleInfo(this.temple, this.ranking[0].playerUid, false);
    if (state !== previousState) this.update();
  }

  private onWinnerTeam(team: Team): void {
    // The same event is raised for any team that is requested, so a reply about someone other than
    // the leader is dropped. With an empty ranking nothing matches.
    if (num(team.playerUid) !== this.ranking[0]?.playerUid) return;
    this.winner = team;
    this.update();
  }

  private update(): void {
    const { view, temple } = this;
    const { inst } = PantheonData;
    const row = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple);
    showTempleRank(view.getChild('com_rank'), temple);
    const [reward] = splitList(TemplateReader.getRankAward(row?.rankType ?? 0, 1));
    if (reward) ComSlot.setComSlot(view.getChild('btn_reward'), reward);
    else ComSlot.clear(view.getChild('btn_reward'));
    // The second field between colons is the key of the item: an entry such as `1:205:3` would
    // look up `205`. Without a reward the text stays empty.
    view.getChild('text_reward').text = itemRow(reward?.split(':')[1])?.desc ?? '';
    view.getChild('lod_headFrame').url = ResConfig.getHeroFrameTitle(row?.headFrame ?? 0);
    view.getChild('lod_title').url = ResConfig.getPantheonCityIcon(temple);
    const attemptsLeft = inst.getChallengeTimes();
    const times = view.getChild('com_playtimes');
    times.getChild('title_arena').text = TemplateReader.getLanguageById2(
      Text.ATTEMPTS_OF,
      attemptsLeft,
      VipData.getFreeValue(BATTLE_TYPE),
    );
    times.getChild('btn_add2').visible = !attemptsLeft;
    view.getChild('btn_battle').showRedPoint(attemptsLeft > 0);
    const isOpen = view.getController('c_state').selectedIndex === OPEN;
    // Passes 0 when the temple is closed, the same value that `showWinner` uses for places without
    // a hero.
    this.figures.show(view.getChild('lod_spineMy'), isOpen ? CharData.getHeadId : 0);
    this.showWinner();
  }

  private showWinner(): void {
    const { view, winner } = this;
    const { inst } = PantheonData;
    const canWorship = inst.IsNotWorshippedIdx(this.temple);
    view.getChild('text_name').text = winner ? LegionData.getLegName(winner.name, winner.factionUid) : '';
    view.getChild('btn_praise').title = String(inst.worshipMap.get(this.temple)?.WorshipNum ?? 0);
    view.getChild('btn_praise1').enabled = canWorship;
    view.getChild('btn_praise1').showRedPoint(canWorship);
    // Goes through all five places even for a smaller team or none, so that heroes of an earlier
    // winner do not remain. With three heroes, place 4 reads `info[3]`, finds nothing and passes
    // 0.
    for (const place of HERO_PLACES)
      this.figures.show(view.getChild(`lod_hero${place}` as 'lod_hero1'), winner?.info[place - 1]?.heroId ?? 0);
  }

  /** Whether the saved team meets the rule of this temple. The player may have formed the team for another temple. */
  private get isTeamAllowed(): boolean {
    const { heroIdArr } = PantheonData.inst;
    const rule = TemplateReader.getTemplateById(TemplateReader.PANTHEON, this.temple)?.limite;
    // An empty team fails even where the temple has no rule; a team with heroes passes there
    // without a check.
    return heroIdArr.length > 0 && (!rule || new BanLogic(rule).checkTeam(heroIdArr, null, true));
  }

  /**
   * Opens the team window with the temple's restriction. `attacks` is handed on to `sendEmbattle`
   * and takes effect when the save is answered.
   */
  private setTeam(attacks: boolean): void {
    const row = TemplateReader.getTemplateById(TemplateReader.PANTHEON, this.temple);
    // An entry that is not a positive number becomes 0 instead of being removed, so the other
    // heroes keep their positions: uids 12, 0, 7 give the id of 12, then 0, then the id of 7.
    const saved = splitList(PantheonData.inst.heroUidStr).map((uid) =>
      Number(uid) > 0 ? HeroData.HeroUidToId(Number(uid)) : 0,
    );
    // Spreading a length of 0 adds nothing, so without a saved team `strSpecifiedDefaultHero` is
    // left out altogether.
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BATTLE_TYPE,
      aryHero: heroCandidates(row?.limite),
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      strBan: row?.limite ?? '',
      strBanTip: row?.describe ?? '',
      ...(saved.length && { strSpecifiedDefaultHero: saved.join(',') }),
      hCallback: Callback.of(null, (uids: number[]) => PantheonLogic.sendEmbattle(uids.join(','), attacks)),
    });
  }
}
