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
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { NO_ANSWER, Requests } from '../../core/Requests';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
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
import { TowerData } from './TowerData';
import { towerRanking } from './towerRanking';
import { TowerLogic } from './TowerLogic';
import { type Defender, linesUp, occupantKey, placesOf, RESERVE } from './towerRules';
import { isTeam, ownTeamRules, conditionOf, type TowerTeam } from './towerTeams';

type Layer = RowOf<typeof TemplateReader.TOWER_FOREVER>;
type Row = UiOf<'Arena/tower_row'>;
type TeamPlace = UiOf<'Arena/tower_place'>;
type LineName = 'img_line1';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_TOWER;
const HELP_TEXT = 9900191;
const ATTEMPTS_TEXT = 105701;

/** Geometry of the lines between two layers, in pixels: middle of a row, distance of two positions, height of a row. */
const ROW_CENTRE = 461;
const POSITION_DISTANCE = 160;
const ROW_HEIGHT = 92;
const LINE_Y = 38;
const MAX_LINES = 8;
/** Horizontal place of a position in a layer with so many `positions`. */
const positionX = (position: number, positions: number) =>
  ROW_CENTRE + (position - (positions + 1) / 2) * POSITION_DISTANCE;

/** Layers count from the top. */
const TOP_LAYER = 1;
/** Page of `c_num` for the row of the reserve. */
const RESERVE_PAGE = 9;
/** Page of `c_num` for a layer, by the number of positions in it and in the layer above. The top layer has page 0. */
const layerPage = (positions: number, positionsAbove: number) =>
  positionsAbove ? 2 * positions - 3 + Number(positions === positionsAbove) : 0;

/** Image of a line from a row to the one above. Lines count from 1. */
const lineOf = (row: Row, line: number) => row.getChild(`img_line${line}` as LineName);

const hideLine = (row: Row, line: number) => void (lineOf(row, line).visible = false);

/** Pages of `c_state` for a team in the tower. */
enum PlacePage {
  OTHER_TEAM = 0,
  OWN_TEAM = 3,
}

/** Pages of `c_state` in the list of the player's teams. */
enum OwnTeamPage {
  EMPTY = 1,
  LOCKED,
  IN_TOWER,
  IN_RESERVE,
}

/** Numbers of the two attack buttons in the window that shows a team. */
enum AttackButton {
  NONE = 0,
  FIRST = 4,
  SECOND = 5,
}

/** Shown for the tower's own teams until the server has sent their values. */
const DEFENDER_STATS = { level: 99, power: 999_999 };
/**
 * Milliseconds after a change in which an attack from the map is refused: the player may not have seen the new team
 * yet.
 */
const MS_TO_NOTICE = 1000;
/** Arrival time of teams that were there when the player opened the tower. */
const LONG_AGO = -MS_TO_NOTICE;

type Occupant = TowerTeam | Defender;

interface Attack {
  team: TowerTeam;
  /** The position that is attacked. */
  layer: number;
  position: number;
  /** The team that the player has viewed at this position before he attacked. */
  seen?: Occupant;
}

/**
 * Main window of the tower: all layers from the top, with lines where the player's teams can attack.
 *
 * An attack begins at a line or in the window that shows a team (`onClickBattleFight`). `startAttack` requests it and
 * plays its animation. When both the animation has ended and the reply is there, `completedBattle` shows the result.
 * Until then, `update` changes nothing on the screen.
 */
export class TowerMain extends QF_Dialog<'Arena/Tower'> {
  /** The player's team in the reserve that can attack the lowest layer. */
  private m_YuBeiQu: TowerTeam | null = null;
  /** The layer shown; one more than the number of layers means the reserve. */
  private m_nLocationLayer = 0;
  private runningAttack: Attack | null = null;
  /** Possible attacks on the team that the player is viewing. */
  private possibleAttacks: Attack[] = [];
  /** The team at each position, and when it arrived there. */
  private readonly arrivals = new Map<string, { team: string; at: number }>();
  /** The animation of the attack has ended. The result is shown when the server's reply is there too. */
  private isAnimationOver = false;
  /** Attack buttons are disabled for some seconds after each attack. */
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

  /** Shows the tower as the client knows it, with the player's first team in view, and requests its present state. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // The window may have been closed during an attack, or in the pause after it.
    this.runningAttack = null;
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

  /**
   * Shows the tower after the server has sent it: when the window opens, after a reconnection, and when a new season of
   * the tower begins. Then shows which teams were moved while the player was away.
   */
  private eventInit(): void {
    TowerLogic.sendCampaignTowerForeverRankReq();
    // The player sees the whole tower anew, so no team counts as just arrived.
    this.arrivals.clear();
    this.update();
    // The selected team stays selected, so that the player's next tap does not send another one.
    const selectedTeam = this.tower.getTeamByIndex(this.view.getChild('lst_team').selectedIndex + 1);
    this.onClickJumpTeam(selectedTeam ?? this.tower.getfirstTeam());
    const aryChande = this.tower.getChangeTeam();
    if (aryChande.length)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: SettlementStyle.TEAMS_MOVED,
        aryChande,
      });
  }

  // Drawing the layers and teams

  /** Redraws the tower and the player's teams. Nothing changes on the screen while an attack is animated. */
  private update(): void {
    if (this.runningAttack) return;
    const { view } = this;
    this.m_YuBeiQu = this.selectedReserveTeam();
    view.getChild('lst_team').numItems = ownTeamRules().length;
    const hasReserveRow = !!this.m_YuBeiQu;
    view.getChild('lst_tower').numItems = this.layers.length + Number(hasReserveRow);
    this.showAttempts();
  }

  private showAttempts(): void {
    this.view.getChild('com_playtimes').getChild('title_arena').text = TemplateReader.getLanguageById2(
      ATTEMPTS_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
  }

  /** The selected team of the reserve with its latest data; null if it has won a position in the tower meanwhile. */
  private selectedReserveTeam(): TowerTeam | null {
    const team = this.m_YuBeiQu && this.tower.getTeamByIndex(this.m_YuBeiQu.index);
    return team?.layer === RESERVE ? team : null;
  }

  /** Draws a layer of the tower, or below the lowest layer the row of the reserve. */
  private onRenderTower(index: number, row: Row): void {
    const layer = this.layers[index];
    if (!layer) {
      this.onRenderYuBeiQu(row);
      return;
    }
    const layerAbove = this.layers[index - 1];
    row.name = `layer_${layer.id}`;
    row.setPage('c_num', layerPage(placesOf(layer), placesOf(layerAbove)));
    row.getChild('text_layerNum').text = String(layer.id);
    this.drawTeams(row, layer);
    this.drawLinesUp(row, layer, layerAbove);
  }

  /**
   * Draws the teams of a layer. Several teams with the same condition for their heroes, such as a hero class, give a
   * bonus: these teams are marked, and a button shows the bonuses.
   */
  private drawTeams(row: Row, layer: Layer): void {
    const aryBuff = this.tower.getResonateBuff(layer.id);
    const bonusButton = row.getChild('btn_change');
    bonusButton.offAll(this);
    bonusButton.onClick(this, () => openPanel(PanelManageIdx.TOWER_BUFF, { aryBuff, layer: layer.id }));
    const conditionsWithBonus = new Set(aryBuff.filter(({ num: teams }) => teams > 1).map(({ type }) => type));
    const list = row.getChild('lst_team');
    list.itemRenderer = (at: number, place: TeamPlace) =>
      this.onRenderHero(place, layer.id, at + 1, conditionsWithBonus);
    list.numItems = placesOf(layer);
  }

  /** Draws a line from each of the player's teams in a layer to the positions above that it can attack. */
  private drawLinesUp(row: Row, layer: Layer, layerAbove: Layer): void {
    const [positions, positionsAbove] = [placesOf(layer), placesOf(layerAbove)];
    const lines = linesUp(positions, positionsAbove);
    for (let line = 1; line <= MAX_LINES; line++) {
      const way = lines[line - 1];
      const team = way && this.tower.getEnemyInfo(layer.id, way.from);
      if (!isOwnTeam(team)) {
        hideLine(row, line);
        continue;
      }
      const attack = { team, layer: layerAbove.id, position: way.to };
      this.drawLine(row, line, attack, [positionX(way.from, positions), positionX(way.to, positionsAbove)]);
    }
  }

  /** Draws the row of the reserve with the selected team. This row exists only while such a team is selected. */
  private onRenderYuBeiQu(row: Row): void {
    const team = this.m_YuBeiQu!;
    row.name = 'layer_reserve';
    row.setPage('c_num', RESERVE_PAGE);
    const list = row.getChild('lst_team');
    list.itemRenderer = (_at: number, place: TeamPlace) => {
      this.drawOccupant(place, team);
      place.setPage('c_resonate', false);
      place.offAll(this);
      // The reserve has no numbered positions.
      place.onClick(this, () => this.onClickPlayerSlot(team, RESERVE, 0));
    };
    list.numItems = 1;

    // A team in the reserve can attack every position of the lowest layer: draws a line to each of them.
    const { lowestLayer } = this.tower;
    const positions = placesOf(this.layers[lowestLayer - 1]);
    for (let line = 1; line <= MAX_LINES; line++) {
      // The lines go straight up, so both ends have the same `x`.
      const x = positionX(line, positions);
      if (line <= positions) this.drawLine(row, line, { team, layer: lowestLayer, position: line }, [x, x]);
      else hideLine(row, line);
    }
  }

  /** Draws a line to a position that a team can attack, with the attack button in its middle. */
  private drawLine(row: Row, line: number, attack: Attack, [fromX, toX]: [fromX: number, toX: number]): void {
    const lineImage = lineOf(row, line);
    lineImage.visible = true;
    const angle = (Math.atan2(toX - fromX, ROW_HEIGHT) * 180) / Math.PI;
    lineImage.setXY((fromX + toX) / 2, LINE_Y);
    lineImage.rotation = angle;
    const button = lineImage.getChild('btn_battle');
    // Keeps the button upright on a sloping line.
    button.rotation = -angle;
    button.enabled = !this.m_bBattleInterva;
    button.offAll(this);
    button.onClick(this, this.onClickBattleFight, [attack]);
  }

  /** Draws the team at a position of a layer. It is marked if its condition gives the layer a bonus. */
  private onRenderHero(
    place: TeamPlace,
    layer: number,
    position: number,
    conditionsWithBonus: ReadonlySet<string>,
  ): void {
    const occupant = this.tower.getEnemyInfo(layer, position)!;
    // Notes when another team has come here. For a moment, the player then cannot attack it, since he may not have seen
    // it.
    const positionKey = `${layer}_${position}`;
    const team = occupantKey(occupant);
    const previous = this.arrivals.get(positionKey);
    if (previous?.team !== team) this.arrivals.set(positionKey, { team, at: previous ? timer.now : LONG_AGO });

    place.name = `place_${position}`;
    this.drawOccupant(place, occupant);
    place.setPage('c_resonate', conditionsWithBonus.has(conditionOf(occupant)));
    place.offAll(this);
    place.onClick(this, () => this.onClickPlayerSlot(occupant, layer, position));
  }

  /** Shows a team by its first hero, the condition for its heroes, and its owner's name. */
  private drawOccupant(place: TeamPlace, occupant: Occupant): void {
    const isPlayer = isTeam(occupant);
    const isOwn = isOwnTeam(occupant);
    place.setPage('c_state', isOwn ? PlacePage.OWN_TEAM : PlacePage.OTHER_TEAM);
    showHero(place.getChild('slot'), isPlayer ? occupant.first : occupant.icon);
    place.getChild('com_job').setPage('c_state', pageOfCondition(conditionOf(occupant)));
    const name = place.getChild('text_PlayerName');
    name.text = ComFunConfig.getFormatName(isPlayer ? occupant.brief : '', occupant.name);
    name.color = isOwn ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_CREAM;
  }

  /**
   * Draws one of the player's teams in the list. A tap shows the team in the tower; for a team without heroes, it opens
   * the window that chooses them.
   */
  private onRenderSelfTeam(at: number, item: UiOf<'Arena/tower_own'>): void {
    const index = at + 1;
    const { level: neededLevel } = ownTeamRules()[at];
    const team = this.tower.getTeamByIndex(index);
    const isLocked = CharData.lv < neededLevel;
    item.name = `team_${index}`;
    item.setPage('c_state', isLocked ? OwnTeamPage.LOCKED : pageOfTeam(team));
    item.getChild('com_job').setPage('c_state', conditionPage(index));
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, neededLevel);
    item.getChild('text_num').text = TemplateReader.getLanguageById2(Text.LAYER, team?.layer ?? 0);
    showHero(item.getChild('slot'), isLocked ? 0 : (team?.first ?? 0));
    const changeButton = item.getChild('btn_change');
    for (const button of [item, changeButton]) button.offAll(this);
    changeButton.onClick(this, this.onClickSetTeam, [index]);
    if (isLocked) return;
    const hasHeroes = !!team?.first;
    if (hasHeroes) item.onClick(this, () => this.onClickJumpTeam(this.tower.getTeamByIndex(index)));
    else item.onClick(this, this.onClickSetTeam, [index]);
  }

  // The player's teams

  /** Opens the window that chooses the heroes of one of the player's teams. */
  private onClickSetTeam(nGroupUID: number): void {
    // `eventUpdateSelfTeam` shows this team when the server has saved it.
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

  /** Shows the team whose heroes the server has just saved. */
  private eventUpdateSelfTeam(): void {
    this.update();
    this.onClickJumpTeam(this.tower.getTeamByIndex(this.changedTeam));
    guideDone();
  }

  /**
   * Selects one of the player's teams and scrolls to it. A team in the reserve gets a row below the lowest layer, from
   * which it can attack. A player without teams sees the lowest layer.
   */
  private onClickJumpTeam(team: TowerTeam | undefined): void {
    if (!team) {
      this.jumpTo(this.tower.lowestLayer);
      return;
    }
    this.view.getChild('lst_team').selectedIndex = team.index - 1;
    const isInReserve = team.layer === RESERVE;
    // `update` adds the row of the reserve for this team.
    this.m_YuBeiQu = isInReserve ? team : null;
    this.update();
    this.jumpTo(this.rowNumberOf(team.layer));
  }

  // Scrolling through the layers

  /** Number of a layer's row, which is that of the layer itself. The row of the reserve is below the lowest layer. */
  private rowNumberOf(layer: number): number {
    return layer === RESERVE ? this.layers.length + 1 : layer;
  }

  /** Scrolls to a layer's row. The row above it is at the top, so that the lines between them are visible. */
  private jumpTo(rowNumber: number): void {
    const { view, layers } = this;
    this.m_nLocationLayer = rowNumber;
    const indexOfRowAbove = Math.max(0, rowNumber - 2);
    view.getChild('lst_tower').scrollToView(indexOfRowAbove, true, true);
    view.getChild('btn_up').visible = rowNumber > 1;
    view.getChild('btn_down').visible = rowNumber < layers.length;
  }

  /** Scrolls to the next interesting layer above (`direction` -1) or below (1) the one that is shown. */
  private onClickJumpLocation(direction: number): void {
    this.jumpTo(direction < 0 ? this.nextStopAbove() : this.nextStopBelow());
  }

  /** The way up leads to each of the player's teams, then to the leading player, then to the top. */
  private nextStopAbove(): number {
    const { m_nLocationLayer: shownLayer, tower } = this;
    const isAbove = (layer: number) => layer !== RESERVE && layer < shownLayer;
    const ownLayers = tower.selfTeam.map(({ layer }) => layer).filter(isAbove);
    if (ownLayers.length) return Math.max(...ownLayers);
    const leadersLayer = tower.getMaxPlayerLayer();
    return isAbove(leadersLayer) ? leadersLayer : TOP_LAYER;
  }

  /** The way down leads from the top to the leading player, then to each of the player's teams, then to the bottom. */
  private nextStopBelow(): number {
    const { m_nLocationLayer: shownLayer, tower } = this;
    const isBelow = (layer: number) => layer > shownLayer;
    const leadersLayer = tower.getMaxPlayerLayer();
    if (shownLayer === TOP_LAYER && isBelow(leadersLayer)) return leadersLayer;
    const ownLayers = tower.selfTeam.map(({ layer }) => layer).filter(isBelow);
    return ownLayers.length ? Math.min(...ownLayers) : this.layers.length;
  }

  // Attacks

  /**
   * Shows a team of the tower in a window. If the player's teams can attack it, the window has a button for each of the
   * first two.
   */
  private onClickPlayerSlot(occupant: Occupant, layer: number, position: number): void {
    const attackers = isOwnTeam(occupant) ? [] : this.attackersInView(layer, position);
    this.possibleAttacks = attackers.map((team) => ({ team, layer, position, seen: occupant }));
    const isPlayer = isTeam(occupant);
    const { level, power } = isPlayer ? occupant : DEFENDER_STATS;
    openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
      nPlayerName: occupant.name,
      nPlayerLv: level,
      nMaxPower: power,
      battleType: BATTLE_TYPE,
      layer,
      position,
      ...attackButtons(attackers.length),
      aryMember: isPlayer ? membersOf(occupant) : [],
    });
    // The window shows the heroes of the tower's own teams when the server has sent them.
    if (!isPlayer) TowerLogic.sendCampaignTowerForeverInstanceReq(occupant.instanceId);
  }

  /** The player's teams that can attack a position and whose row is on the screen. */
  private attackersInView(layer: number, position: number): TowerTeam[] {
    return this.tower.attackersOf(layer, position, this.m_YuBeiQu).filter((team) => !!this.rowOf(team.layer));
  }

  private rowOf(layer: number): Row | null {
    return this.view.getChild('lst_tower').rowAt(this.rowNumberOf(layer) - 1) as Row | null;
  }

  /** Attacks the viewed team with the team of the tapped button. */
  private eventClickBattle({ type: button }: { type: AttackButton }): void {
    const attack = this.possibleAttacks[button - AttackButton.FIRST];
    if (attack) this.onClickBattleFight(attack);
  }

  /** Starts an attack, or tells the player why it is not possible. */
  private onClickBattleFight(attack: Attack): void {
    guideDone();
    const refusal = this.refusalOf(attack);
    if (refusal) prompt(refusal);
    else if (hasAttempt(BATTLE_TYPE) && !this.runningAttack) this.startAttack(attack);
  }

  /** Id of the text that says why the player cannot attack a position; 0 if he can. */
  private refusalOf({ layer, position, seen: viewedTeam }: Attack): TextId {
    if (!TowerData.isStart) return Text.TOWER_CLOSED;
    if (isOwnTeam(this.tower.getEnemyInfo(layer, position))) return Text.OWN_TEAM_STANDS_THERE;
    const arrivedAt = this.arrivals.get(`${layer}_${position}`)?.at ?? LONG_AGO;
    const hasJustArrived = timer.now < arrivedAt + MS_TO_NOTICE;
    return !viewedTeam && hasJustArrived ? Text.HAS_CHANGED : 0;
  }

  /** Requests an attack and plays its animation. */
  private startAttack(attack: Attack): void {
    const targetRow = this.rowOf(attack.layer);
    const attackerRow = this.rowOf(attack.team.layer);
    if (!targetRow || !attackerRow || !this.requestAttack(attack)) return;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_TEAM_VIEW);
    this.runningAttack = attack;
    // Disables the attack buttons for some seconds.
    this.m_bBattleInterva = true;
    timer.once(CampaginLogic.BattleIntervalTime * 1000, this, this.recoverBtn);
    InputLock.lock(this, { code: API.ProtoCampaign_CampaignBatValidReq });

    // The attacker flies to its target and back.
    this.isAnimationOver = false;
    const { team, position } = attack;
    // The row of the reserve has only one place.
    const attackerIndex = team.layer === RESERVE ? 0 : team.position - 1;
    TweenEffect.inst.createTowerBattleEffect({
      sourceCom: attackerRow.getChild('lst_team').children[attackerIndex],
      tarTeam: targetRow.getChild('lst_team').children[position - 1] as TeamPlace,
      handle: Callback.of(this, this.onAnimationEnd),
    });
  }

  /**
   * Requests an attack. The server refuses it if another team has taken the position since the player looked. Returns
   * false if the player's last attack was only a moment ago.
   */
  private requestAttack({ team, layer, position, seen: viewedTeam }: Attack): boolean {
    // `completedBattle` waits until the new result is here.
    this.tower.battleInfo = null;
    const expectedTeam = viewedTeam ?? this.tower.getEnemyInfo(layer, position);
    const params = [layer, position, occupantKey(expectedTeam)].join();
    return CampaginLogic.reqBattleInfo(BATTLE_TYPE, team.index, params);
  }

  /** Enables the attack buttons again after the pause that follows each attack. */
  private recoverBtn(): void {
    this.m_bBattleInterva = false;
    this.update();
  }

  private onAnimationEnd(): void {
    this.isAnimationOver = true;
    this.completedBattle();
  }

  /** Shows the result of an attack when both the animation has ended and the server has replied. */
  private completedBattle(): void {
    const { runningAttack, tower } = this;
    const result = tower.battleInfo;
    if (!runningAttack || !this.isAnimationOver || !result) return;
    tower.battleInfo = null;
    this.endAttack();
    TowerLogic.sendCampaignTowerForeverRankReq();
    const { instId: teamIndex, star: isWon, params, dropStr: strRewards } = result;
    const team = tower.getTeamByIndex(teamIndex);
    this.onClickJumpTeam(team);
    // "0:layer before:layer after" of the attacking team.
    const [, beforeLayer, layer] = params.split(':').map(Number);
    if (team)
      openPanel(PanelManageIdx.GODOFWAR_SETTLEMENT, {
        type: SettlementType.TOWER,
        style: isWon ? SettlementStyle.WON : SettlementStyle.LOST,
        aryChande: [{ ...team, beforeLayer, layer }],
        strRewards,
      });
  }

  /** Ends the attack whose request has failed. */
  private onRequestFailed(code: number, errno: number): void {
    const { runningAttack } = this;
    if (code !== API.ProtoCampaign_CampaignBatValidReq || !runningAttack) return;
    const isRefused = errno !== NO_ANSWER;
    if (isRefused) this.endAttack();
    // The attack may have been decided while the connection was lost: its result then is among the missed messages.
    else Requests.afterMissed(() => this.runningAttack === runningAttack && !this.tower.battleInfo && this.endAttack());
  }

  private endAttack(): void {
    this.runningAttack = null;
    InputLock.unlock(this);
    this.update();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  // Ranking

  /** Opens the ranking if the player has asked for it. Otherwise updates it if it is open. */
  private onRanking(): void {
    if (mayOpenPanel()) openPanel(PanelManageIdx.COMMON_RANKING, towerRanking(this.panelID));
    else CommonRanking.updateOpenRanking(towerRanking(this.panelID));
  }

  /** The attack button that the tutorial points at. */
  getBattleBtn_guide() {
    return this.m_YuBeiQu ? (this.rowOf(RESERVE)?.getChild('img_line1').getChild('btn_battle') ?? null) : null;
  }

  override onHide(): void {
    super.onHide();
    TowerLogic.sendCampaignLeaveTowerForeverReq();
  }

  private get tower() {
    return TowerData.inst;
  }

  private get layers() {
    return TemplateReader.getTemplateArray(TemplateReader.TOWER_FOREVER);
  }
}

const isOwnTeam = (occupant: Occupant | null | undefined): occupant is TowerTeam =>
  !!occupant && isTeam(occupant) && occupant.playerUid === CharData.playerUid;

function pageOfTeam(team: TowerTeam | undefined): OwnTeamPage {
  if (!team?.first) return OwnTeamPage.EMPTY;
  return team.layer === RESERVE ? OwnTeamPage.IN_RESERVE : OwnTeamPage.IN_TOWER;
}

/** Settings for the window that shows a team: the attack buttons 4 and 5 work for the first two attackers. */
const attackButtons = (attackers: number) => ({
  nShowBtnSelect: lastAttackButton(attackers),
  btn4Obj: attackers > 0,
  btn5Obj: attackers > 1,
});

/** The last attack button that is visible for this number of attackers. Only the first two have a button. */
function lastAttackButton(attackers: number): AttackButton {
  if (!attackers) return AttackButton.NONE;
  return attackers > 1 ? AttackButton.SECOND : AttackButton.FIRST;
}

/** The heroes of a player's team for the window that shows a team. */
const membersOf = ({ heroInfo }: TowerTeam) =>
  heroInfo.map(({ id, level, soldierId, star, heroQuality }) => ({
    nHeroID: id,
    nHeroLv: level,
    nArmyID: soldierId,
    nArmyLv: 0,
    nHeroStar: star,
    nHeroHp: 0,
    potential: heroQuality,
  }));

function showHero(slot: UiOf<'Common/Com_Slot_Default'>, hero: number): void {
  if (hero) ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero}:1`, false).setOnClick(false);
  else ComSlot.clear(slot);
}
