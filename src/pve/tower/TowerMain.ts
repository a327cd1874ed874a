import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import { CampaginLogic } from '../../battle/CampaginLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { NO_ANSWER, Requests } from '../../core/Requests';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { conditionPage, pageOfCondition } from '../../pvp/conditionPage';
import { SettlementStyle, SettlementType } from '../../pvp/GodOfWarSettlementData';
import { VipData } from '../../shop/VipData';
import { InputLock } from '../../ui/framework/InputLock';
import { mayOpenPanel } from '../../ui/framework/panelRequests';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { CommonRanking } from '../../ui/widgets/CommonRanking';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { buyAttempts, hasAttempt } from '../instanceFight';
import { isTeam, ownTeamRules, conditionOf, TowerData, type TowerTeam } from './TowerData';
import { TowerLogic } from './TowerLogic';
import { type Defender, linesUp, occupantKey, placesOf, RESERVE } from './towerRules';

type Row = UiOf<'Arena/tower_row'>;
type LineName = 'img_line1';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_TOWER;
const HELP_TEXT = 9900191;
const ATTEMPTS_TEXT = 105701;
const COLUMNS = [Text.RANK, Text.NAME, 705008, 105637] as const;
const RANKING_REWARD_TYPE = 39;
const RANKING_PAGE = 6;

/** Geometry of the lines between two layers, in pixels: middle of a row, distance of two positions, height of a row. */
const ROW_CENTRE = 461;
const POSITION_DISTANCE = 160;
const ROW_HEIGHT = 92;
const positionX = (place: number, places: number) => ROW_CENTRE + (place - (places + 1) / 2) * POSITION_DISTANCE;
const LINE_Y = 38;
const MAX_LINES = 8;
const RESERVE_PAGE = 9;
/** Display state (controller page) of a row, by the number of positions in its layer and in the one above. */
const rowPage = (own: number, above: number) => (above ? 2 * own - 3 + Number(own === above) : 0);

const OTHER = 0;
const EMPTY = 1;
const LOCKED = 2;
const OWN = 3;
const WAITING = 4;
const FIRST_ATTACK_BUTTON = 4;
const SECOND_ATTACK_BUTTON = 5;
const DEFENDER_STATS = { level: 99, power: 999_999 };
/**
 * Milliseconds after a change in which an attack from the map is refused: the player may not have seen the new team
 * yet.
 */
const MS_TO_NOTICE = 1000;

type Occupant = TowerTeam | Defender | null;

interface Attack {
  team: TowerTeam;
  layer: number;
  position: number;
  /** The team that the player has viewed before this attack. */
  seen?: Occupant;
}

/** Main window of the tower: all layers from the top, with lines where the player's teams can attack. */
export class TowerMain extends QF_Dialog<'Arena/Tower'> {
  /** The player's team in the reserve that can attack the lowest layer. */
  private m_YuBeiQu: TowerTeam | null = null;
  /** The layer shown; one more than the number of layers means the reserve. */
  private m_nLocationLayer = 0;
  private fighting: Attack | null = null;
  /** Possible attacks on the team that the player is viewing. */
  private possibleAttacks: Attack[] = [];
  /** The team at each position, and when it arrived there. */
  private readonly arrivals = new Map<string, { who: string; at: number }>();
  /** The animation of the attack has ended. The result is shown when the server's reply is there too. */
  private isAnimationOver = false;
  private m_bBattleInterva = false;
  /** Number of the team whose heroes the player last changed. */
  private changedTeam = 1;

  constructor() {
    super('Arena/Tower');
    const { view } = this;
    view.getChild('lst_tower').setVirtual();
    view.getChild('lst_tower').setRenderer(this, this.onRenderTower);
    view.getChild('lst_team').setRenderer(this, this.onRenderSelfTeam);
    view.getChild('btn_up').onClick(this, this.onClickJumpLocation, [-1]);
    view.getChild('btn_down').onClick(this, this.onClickJumpLocation, [1]);
    view
      .getChild('com_playtimes')
      .getChild('btn_add2')
      .onClick(this, () => (TowerData.isStart ? buyAttempts(BATTLE_TYPE) : prompt(Text.TOWER_CLOSED)));
    view.getChild('btn_paihang').onClick(this, () => TowerLogic.sendCampaignTowerForeverRankReq(true));
    view.getChild('btn_report').onClick(this, () => TowerLogic.sendReport());
  }

  private get tower() {
    return TowerData.inst;
  }

  private get layers() {
    return TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER);
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.fighting = null;
    this.m_bBattleInterva = false;
    this.update();
    this.onClickJumpTeam(this.tower.getfirstTeam());
    TowerLogic.sendCampaignTowerForeverInfoReq();
    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverInfoReq, this, this.eventInit, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignTowerForeverRankReq, this, this.onRanking, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleTowerForeverReq, this, this.update, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignSaveTowerForeverHeroReq, this, this.eventUpdateSelfTeam, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBattleCallBackReq, this, this.completedBattle, []);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.showAttempts, []);
    GameEventManager.on(GameEventType.TOWER_BATTLE, this, this.eventClickBattle);
    GameEventManager.on(GameEventType.REQUEST_FAILED, this, this.onRequestFailed);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_TOWER);
    return true;
  }

  /** Loads the tower again: results of attacks may have been lost with the connection. */
  override socketReconnect(): void {
    TowerLogic.sendCampaignTowerForeverInfoReq();
  }

  override onHide(): void {
    super.onHide();
    TowerLogic.sendCampaignLeaveTowerForeverReq();
  }

  /**
   * Shows the tower after the server has sent it: when the window opens, after a reconnection, and when a new season of
   * the tower begins. Keeps the selected team, so that the player's next tap does not send another team. Then shows
   * which teams were moved while the player was away.
   */
  private eventInit(): void {
    TowerLogic.sendCampaignTowerForeverRankReq();
    this.arrivals.clear();
    this.update();
    const chosen = this.tower.getTeamByIndex(this.view.getChild('lst_team').selectedIndex + 1);
    this.onClickJumpTeam(chosen ?? this.tower.getfirstTeam());
    const aryChande = this.tower.getChangeTeam();
    if (aryChande.length)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: SettlementStyle.TEAMS_MOVED,
        aryChande,
      });
  }

  // Drawing the layers and teams

  private update(): void {
    if (this.fighting) return;
    const { view, tower } = this;
    const ready = this.m_YuBeiQu && tower.getTeamByIndex(this.m_YuBeiQu.index);
    this.m_YuBeiQu = ready?.layer === RESERVE ? ready : null;
    view.getChild('lst_team').numItems = ownTeamRules().length;
    view.getChild('lst_tower').numItems = this.layers.length + Number(!!this.m_YuBeiQu);
    this.showAttempts();
  }

  private showAttempts(): void {
    this.view.getChild('com_playtimes').getChild('title_arena').text = TemplateReader.getLanguageById2(
      ATTEMPTS_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
  }

  private onRenderTower(index: number, row: Row): void {
    const layer = this.layers[index];
    const above = this.layers[index - 1];
    if (!layer) {
      this.onRenderYuBeiQu(row);
      return;
    }
    const positions = placesOf(layer);
    const positionsAbove = placesOf(above);
    row.name = `layer_${layer.id}`;
    row.setPage('c_num', rowPage(positions, positionsAbove));
    row.getChild('text_layerNum').text = String(layer.id);
    const aryBuff = this.tower.getResonateBuff(layer.id);
    const resonance = row.getChild('btn_change');
    resonance.offAll(this);
    resonance.onClick(this, () => openPanel(PanelManageIdx.TOWER_BUFF, { aryBuff, layer: layer.id }));
    const resonating = new Set(aryBuff.filter(({ num }) => num > 1).map(({ type }) => type));
    const list = row.getChild('lst_team');
    list.itemRenderer = (at: number, place: UiOf<'Arena/tower_place'>) =>
      this.onRenderHero(place, layer.id, at + 1, resonating);
    list.numItems = positions;
    const lines = linesUp(positions, positionsAbove);
    for (let line = 1; line <= MAX_LINES; line++) {
      const way = lines[line - 1];
      const team = way && this.tower.getEnemyInfo(layer.id, way.from);
      const isOwn = !!team && isTeam(team) && team.playerUid === CharData.playerUid;
      this.drawLine(
        row,
        line,
        isOwn ? { team: this.tower.getTeamByIndex(team.index) ?? team, layer: above.id, position: way.to } : null,
        way && [positionX(way.from, positions), positionX(way.to, positionsAbove)],
      );
    }
  }

  private onRenderYuBeiQu(row: Row): void {
    const { m_YuBeiQu: ready, tower } = this;
    row.name = 'layer_reserve';
    row.setPage('c_num', RESERVE_PAGE);
    const list = row.getChild('lst_team');
    list.itemRenderer = (_at: number, place: UiOf<'Arena/tower_place'>) => this.drawOccupant(place, ready!);
    list.numItems = 1;
    const layer = tower.lowestLayer;
    const places = placesOf(this.layers[layer - 1]);
    for (let line = 1; line <= MAX_LINES; line++) {
      const x = positionX(line, places);
      this.drawLine(row, line, line <= places ? { team: ready!, layer, position: line } : null, [x, x]);
    }
  }

  /** Draws the line to a position that a team can attack, with the attack button in its middle. */
  private drawLine(row: Row, line: number, attack: Attack | null, way: [from: number, to: number] | undefined): void {
    const lineImage = row.getChild(`img_line${line}` as LineName);
    lineImage.visible = !!attack;
    if (!attack || !way) return;
    const [from, to] = way;
    const angle = (Math.atan2(to - from, ROW_HEIGHT) * 180) / Math.PI;
    lineImage.setXY((from + to) / 2, LINE_Y);
    lineImage.rotation = angle;
    const button = lineImage.getChild('btn_battle');
    button.rotation = -angle;
    button.enabled = !this.m_bBattleInterva;
    button.offAll(this);
    button.onClick(this, this.onClickBattleFight, [attack]);
  }

  private onRenderHero(
    place: UiOf<'Arena/tower_place'>,
    layer: number,
    position: number,
    resonating: ReadonlySet<string>,
  ): void {
    const occupant = this.tower.getEnemyInfo(layer, position)!;
    this.recordArrival(occupant, `${layer}_${position}`);
    place.name = `place_${position}`;
    this.drawOccupant(place, occupant);
    place.setPage('c_resonate', resonating.has(conditionOf(occupant)));
    place.offAll(this);
    place.onClick(this, () => this.onClickPlayerSlot(occupant, layer, position));
  }

  private recordArrival(occupant: TowerTeam | Defender, at: string): void {
    const who = occupantKey(occupant);
    const before = this.arrivals.get(at);
    if (before?.who !== who) this.arrivals.set(at, { who, at: before ? timer.now : -MS_TO_NOTICE });
  }

  private drawOccupant(place: UiOf<'Arena/tower_place'>, occupant: TowerTeam | Defender): void {
    const isPlayer = isTeam(occupant);
    const isOwn = isPlayer && occupant.playerUid === CharData.playerUid;
    place.setPage('c_state', isOwn ? OWN : OTHER);
    place.setPage('c_resonate', 0);
    showHero(place.getChild('slot'), isPlayer ? occupant.first : occupant.icon);
    place.getChild('com_job').setPage('c_state', pageOfCondition(conditionOf(occupant)));
    const name = place.getChild('text_PlayerName');
    name.text = ComFunConfig.getFormatName(isPlayer ? occupant.brief : '', occupant.name);
    name.color = isOwn ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;
    place.offAll(this);
    if (isPlayer) place.onClick(this, () => this.onClickPlayerSlot(occupant, 0, 0));
  }

  private onRenderSelfTeam(at: number, item: UiOf<'Arena/tower_own'>): void {
    const index = at + 1;
    const { level } = ownTeamRules()[at];
    const team = this.tower.getTeamByIndex(index);
    const isSet = !!team?.first;
    const isLocked = CharData.lv < level;
    item.name = `team_${index}`;
    item.setPage('c_state', isLocked ? LOCKED : !isSet ? EMPTY : team.layer === RESERVE ? WAITING : OWN);
    item.getChild('com_job').setPage('c_state', conditionPage(index));
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, level);
    item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.LAYER, team?.layer ?? 0);
    showHero(item.getChild('slot'), isLocked ? 0 : (team?.first ?? 0));
    const change = item.getChild('btn_change');
    for (const button of [item, change]) button.offAll(this);
    change.onClick(this, this.onClickSetTeam, [index]);
    if (isLocked) return;
    if (isSet) item.onClick(this, () => this.onClickJumpTeam(this.tower.getTeamByIndex(index)));
    else item.onClick(this, this.onClickSetTeam, [index]);
  }

  // The player's teams

  private onClickSetTeam(nGroupUID: number): void {
    this.changedTeam = nGroupUID;
    openPanel(
      PanelManageIdx.HERO_TEAM_WND,
      {
        nFormationID: BATTLE_TYPE,
        nGroupUID,
        nCombatBtnLangId: Text.CONFIRM_CHOICE,
        aryHero: heroCandidates(),
        hCallback: Callback.of(null, (uids: number[]) =>
          TowerLogic.sendCampaignSaveTowerForeverHeroReq(uids.join(), nGroupUID),
        ),
      },
      thenGuideDone(),
    );
  }

  private eventUpdateSelfTeam(): void {
    this.update();
    this.onClickJumpTeam(this.tower.getTeamByIndex(this.changedTeam));
    guideDone();
  }

  private onClickJumpTeam(team: TowerTeam | undefined): void {
    if (!team) {
      this.jumpTo(this.tower.lowestLayer);
      return;
    }
    this.view.getChild('lst_team').selectedIndex = team.index - 1;
    this.m_YuBeiQu = team.layer === RESERVE ? team : null;
    this.update();
    this.jumpTo(team.layer || this.layers.length + 1);
  }

  // Scrolling through the layers

  /** Scrolls to a layer. The layer above it is at the top, so that the lines between them are visible. */
  private jumpTo(layer: number): void {
    const { view, layers } = this;
    this.m_nLocationLayer = layer;
    view.getChild('lst_tower').scrollToView(Math.max(0, layer - 2), true, true);
    view.getChild('btn_up').visible = layer > 1;
    view.getChild('btn_down').visible = layer < layers.length;
  }

  /**
   * Scrolls to the player's next team above (-1) or below (1). Without one: up to the leading player's layer and then
   * to the top, or down to the lowest layer. From the top, the leading player's layer comes first.
   */
  private onClickJumpLocation(direction: number): void {
    const { m_nLocationLayer: shownLayer, tower } = this;
    const isAhead = (layer: number) => layer > 0 && (layer - shownLayer) * direction > 0;
    const ownLayers = tower.selfTeam
      .map(({ layer }) => layer)
      .filter(isAhead)
      .sort((a, b) => (a - b) * direction);
    const leader = tower.getMaxPlayerLayer();
    if (direction > 0 && shownLayer === 1 && isAhead(leader)) this.jumpTo(leader);
    else if (ownLayers.length) this.jumpTo(ownLayers[0]);
    else if (direction > 0) this.jumpTo(this.layers.length);
    else this.jumpTo(isAhead(leader) ? leader : 1);
  }

  // Fights

  private onClickPlayerSlot(occupant: TowerTeam | Defender, layer: number, position: number): void {
    const isPlayer = isTeam(occupant);
    const isOwn = isPlayer && occupant.playerUid === CharData.playerUid;
    const attackers = isOwn || !layer ? [] : this.attackersInView(layer, position);
    this.possibleAttacks = attackers.map((team) => ({ team, layer, position, seen: occupant }));
    openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
      nPlayerName: occupant.name,
      nPlayerLv: isPlayer ? occupant.level : DEFENDER_STATS.level,
      nMaxPower: isPlayer ? occupant.power : DEFENDER_STATS.power,
      battleType: BATTLE_TYPE,
      layer,
      position,
      nShowBtnSelect: attackers.length ? (attackers.length > 1 ? SECOND_ATTACK_BUTTON : FIRST_ATTACK_BUTTON) : 0,
      btn4Obj: attackers.length > 0 && 1,
      btn5Obj: attackers.length > 1 && 1,
      aryMember: isPlayer
        ? occupant.heroInfo.map(({ id, level, soldierId, star, heroQuality }) => ({
            nHeroID: id,
            nHeroLv: level,
            nArmyID: soldierId,
            nArmyLv: 0,
            nHeroStar: star,
            nHeroHp: 0,
            potential: heroQuality,
          }))
        : [],
    });
    if (!isPlayer) TowerLogic.sendCampaignTowerForeverInstanceReq(occupant.instanceId);
  }

  /** Teams that can attack a position and whose row is on the screen. */
  private attackersInView(layer: number, position: number): TowerTeam[] {
    return this.tower.attackersOf(layer, position, this.m_YuBeiQu).filter((team) => !!this.rowOf(team.layer));
  }

  private rowOf(layer: number): Row | null {
    return this.view.getChild('lst_tower').rowAt((layer || this.layers.length + 1) - 1) as Row | null;
  }

  private eventClickBattle({ type }: { type: number }): void {
    const attack = this.possibleAttacks[type - FIRST_ATTACK_BUTTON];
    if (attack) this.onClickBattleFight(attack);
  }

  private onClickBattleFight(attack: Attack): void {
    const { team, layer, position } = attack;
    const target = this.tower.getEnemyInfo(layer, position);
    const { seen: expected = target } = attack;
    const cameAt = this.arrivals.get(`${layer}_${position}`)?.at ?? -MS_TO_NOTICE;
    const targetRow = this.rowOf(layer);
    const attackerRow = this.rowOf(team.layer);
    guideDone();
    if (!TowerData.isStart) prompt(Text.TOWER_CLOSED);
    else if (target && isTeam(target) && target.playerUid === CharData.playerUid) prompt(Text.OWN_TEAM_STANDS_THERE);
    else if (!attack.seen && timer.now < cameAt + MS_TO_NOTICE) prompt(Text.HAS_CHANGED);
    else if (hasAttempt(BATTLE_TYPE) && targetRow && attackerRow && !this.fighting) {
      this.tower.battleInfo = null;
      if (!CampaginLogic.reqBattleInfo(BATTLE_TYPE, team.index, [layer, position, occupantKey(expected)].join()))
        return;
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_TEAM_VIEW);
      this.fighting = attack;
      this.isAnimationOver = false;
      this.m_bBattleInterva = true;
      timer.once(CampaginLogic.BattleIntervalTime * 1000, this, this.recoverBtn);
      InputLock.lock(this, { code: API.ProtoCampaign_CampaignBatValidReq });
      TweenEffect.inst.createTowerBattleEffect({
        sourceCom: attackerRow.getChild('lst_team').children[team.layer ? team.position - 1 : 0],
        tarTeam: targetRow.getChild('lst_team').children[position - 1] as UiOf<'Arena/tower_place'>,
        handle: Callback.of(this, this.onAnimationEnd),
      });
    }
  }

  private recoverBtn(): void {
    this.m_bBattleInterva = false;
    this.update();
  }

  private onAnimationEnd(): void {
    this.isAnimationOver = true;
    this.completedBattle();
  }

  /** Shows the result when both the animation has ended and the server has replied. */
  private completedBattle(): void {
    const { fighting, tower } = this;
    const result = tower.battleInfo;
    if (!fighting || !this.isAnimationOver || !result) return;
    tower.battleInfo = null;
    this.endFight();
    TowerLogic.sendCampaignTowerForeverRankReq();
    const team = tower.getTeamByIndex(result.instId);
    this.onClickJumpTeam(team);
    const [, before, after] = result.params.split(':').map(Number);
    if (team)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: result.star ? SettlementStyle.WON : SettlementStyle.LOST,
        aryChande: [{ ...team, beforeLayer: before, layer: after }],
        strRewards: result.dropStr,
      });
  }

  private onRequestFailed(code: number, errno: number): void {
    const { fighting } = this;
    if (code !== API.ProtoCampaign_CampaignBatValidReq || !fighting) return;
    if (errno !== NO_ANSWER) this.endFight();
    // The fight may have been decided while the connection was lost: its result then is among the missed messages.
    else Requests.afterMissed(() => this.fighting === fighting && !this.tower.battleInfo && this.endFight());
  }

  private endFight(): void {
    this.fighting = null;
    InputLock.unlock(this);
    this.update();
  }

  private onRanking(): void {
    if (mayOpenPanel()) openPanel(PanelManageIdx.COMMON_RANKING, this.ranking);
    else CommonRanking.updateOpenRanking(this.ranking);
  }

  private get ranking() {
    const { aryRank } = this.tower;
    return {
      nType: RANKING_PAGE,
      PanelId: this.panelID,
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: Array.from({ length: numberSetting(Setting.TOWER_RANKS) }, (_, i) => {
        const team = aryRank[i];
        return {
          aryParam: [
            team ? [team.name, team.brief, team.headFrame].join() : '',
            team ? String(team.layer) : '',
            TemplateReader.getRankAward(RANKING_REWARD_TYPE, i + 1),
          ],
          ...(team && { additionaParam: { playerUID: team.playerUid } }),
        };
      }),
      nOwnRank: aryRank.find(({ playerUid }) => playerUid === CharData.playerUid)?.ranking ?? 0,
    };
  }

  /** The attack button that the tutorial points at. */
  getBattleBtn_guide() {
    return this.m_YuBeiQu ? (this.rowOf(RESERVE)?.getChild('img_line1').getChild('btn_battle') ?? null) : null;
  }
}

function showHero(slot: UiOf<'Common/Com_Slot_Default'>, hero: number): void {
  if (hero) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero}:1`, false).setOnClick(false);
  else ComSlot.clear(slot);
}
