import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { Messages } from '../../generated/proto/messages';
import { decode } from '../../proto/Proto';
import { Side, WarType } from '../../worldmap/cityRules';
import { CityWarLogic } from '../CityWarLogic';
import type { CityWarDialog } from './CityWarDialog';
import { CityWarData, LINES, TutorialWar } from './CityWarData';
import { CityWarGroupData, groupText } from './CityWarGroupData';
import { Party } from './lineRules';

/** A duel in the script of the simulated war: one of its two groups, with the health that it loses. */
type Row = TableRows['GUIDE_CITYWAR'];

/** Id that no real city has. */
const MADE_UP_CITY = 999999;
/** The made-up city has no row in the table of cities, so its name is that of the first city. */
const CITY_WITH_NAME = 1;
/** Number (`cid`) of the picture behind the battlefield. */
const BACKGROUND = 1;
/** `gid` in the script for the player's group. */
const PLAYER = '-1';
/** `type` in the script of groups that attack. */
const ATTACKS = 1;
/** Values of `type` in the text form of a group. */
const NPC_GROUP = 0;
const PLAYERS_GROUP = 1;
const OWN_ARMY_TEXT = 503061;
const REBELS_TEXT = 503062;
const MS_BETWEEN_CLASHES = 1000;
const CLASH_MS = 500;
const MS_BEFORE_START = 500;
const MS_BEFORE_ENTRY = 100;
/** Pairs of groups, by uid, that strike at each other until the player's group arrives. */
const CLASHES = [
  [1, 4],
  [2, 5],
  [3, 6],
] as const;
const DEFAULT_HERO = 1001;
const TROOP = 101;
const SPEED = 2;
const GUARDS = 100;

/** Battle line of a row, from 0 to 2. The rows of the script belong to the three lines in turn. */
const lineOf = ({ id }: Pick<Row, 'id'>): number => (id % 3 || 3) - 1;

/** Health of a group after a duel. `blood`: part of its full health that the group loses, in percent. */
const healthAfterDuel = ({ hp, maxhp }: CityWarGroupData, { blood }: Row): number =>
  Math.max(0, hp - Math.ceil((blood / 100) * maxhp));

/** A message as the server would send it. Fields that are not given are empty. */
const message = <N extends keyof Messages>(name: N, fields: Partial<Messages[N]>): Messages[N] =>
  Object.assign(decode(name, new Uint8Array()) as object, fields) as Messages[N];

/**
 * Simulated city war of the tutorial; it runs only in the client. A script, the table `GUIDE_CITYWAR`, lists the duels. They
 * take place in waves: each wave has one duel on each of the three battle lines. The simulation passes each event to
 * `CityWarLogic` as the message that the server would send in a real war.
 *
 * `display` opens the scene. When the player has sent his group (`addUser`), the first wave begins, and each duel
 * (`battle`, `battleResult`) is followed by the next one on its line. The war ends with the player's last duel (`finish`).
 */
export class CityWarSim {
  static cityWarSim: CityWarSim | null = null;

  battleAtkArr: Row[][] = [];
  battleDefArr: Row[][] = [];
  atkGroupArr: Row[] = [];
  defGroupArr: Row[] = [];
  playerGid = '';
  heroId = 0;
  name = '';
  /** Set if the player has chosen his group before the scene was open: adds the group as soon as the scene is open. */
  private enterWhenOpened: (() => void) | null = null;

  static initSim(): CityWarSim {
    const sim = (CityWarSim.cityWarSim ??= new CityWarSim());
    sim.display();
    return sim;
  }

  private get war(): CityWarData {
    return CityWarLogic.cityWarData!;
  }

  /** The scene of the war, while the player sees it. */
  private get scene(): CityWarDialog | null {
    const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.CITY_WAR_DLG, false);
    return panel?.parent && panel.visible ? panel : null;
  }

  /** Sets up the simulated war and opens its scene. The battle begins when the player has sent his group. */
  display(): void {
    timer.clearAll(this);
    this.enterWhenOpened = null;
    this.playerGid = '';
    const war = this.createWar();
    this.readScript();

    const { atkGroupArr: attackers, defGroupArr: defenders } = this;
    for (const row of [...attackers, ...defenders]) war.addGroup(CityWarGroupData.of(this.textOf(row)));
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
    war.atkLeft = attackers.length;
    war.defNpcLeft = defenders.length;

    CityWarLogic.PLAY_SPEED = SPEED;
    openPanel(PanelManageIdx.CITY_WAR_DLG, { cityData: war }, Callback.of(this, this.opened));
    // The world map no longer shows its cities as attacked.
    ManageBasis.classes.WMap_City.Attack_City_ID.clear();
  }

  /** Creates the war without its groups, in the form in which the server would send it. */
  private createWar(): CityWarData {
    const war = (CityWarLogic.cityWarData = new CityWarData());
    const reward = TemplateReader.getGameConfig(Setting.DUEL_REWARD);
    war.data = message('ProtoCityWar.CityWarEnterResp', {
      cityId: MADE_UP_CITY,
      warType: WarType.LEGION,
      defNpcLeft: GUARDS,
      defTotalNpc: GUARDS,
      lineCantMove: '10,10,10',
      // On each battle line, the attackers (0) move first.
      lineFirstAtk: '0,0,0',
    });
    return Object.assign(war, {
      cityName: cityName(CITY_WITH_NAME),
      cid: BACKGROUND,
      atkReward: reward,
      guideState: TutorialWar.WAITING,
      myType: Side.ATTACK,
      atkName: TemplateReader.getLanguageById(OWN_ARMY_TEXT),
      defName: TemplateReader.getLanguageById(REBELS_TEXT),
    });
  }

  /**
   * Reads the script of the war: the groups of each side, and their duels by wave. Each row is one group in one duel. On
   * each battle line, the next duel follows when that of the previous wave is over.
   */
  private readScript(): void {
    this.forgetScript();
    for (const row of TemplateReader.getTemplateArray(TemplateReader.GUIDE_CITYWAR)) {
      const { gid, type, gp: wave } = row;
      const isAttacker = type === ATTACKS;
      const groups = isAttacker ? this.atkGroupArr : this.defGroupArr;
      const rowsByWave = isAttacker ? this.battleAtkArr : this.battleDefArr;
      // A group that fights several duels has several rows.
      const isListed = groups.some((group) => group.gid === gid);
      // The player's group joins later.
      if (gid !== PLAYER && !isListed) groups.push({ ...row });
      (rowsByWave[wave - 1] ??= []).push({ ...row });
    }
  }

  /** Called when the scene is open: the groups of both sides strike at each other until the player sends his group. */
  private opened(): void {
    const { scene } = this;
    if (!scene) return;
    scene.sim = this;
    // The player has sent his group before the scene was open.
    if (this.enterWhenOpened) {
      this.enterWhenOpened();
      return;
    }
    timer.once(MS_BEFORE_START, this, () => {
      this.scene?.moveToMid();
      if (this.war.guideState === TutorialWar.WAITING) timer.loop(MS_BETWEEN_CLASHES, this, this.clash);
    });
  }

  private clash(): void {
    for (const [a, b] of CLASHES) {
      const [first, second] = [a, b].map((gid) => this.scene?.getGroupDis(gid));
      if (first && second) this.scene?.simShowPlay(first, second);
    }
    timer.once(CLASH_MS, this, this.stopClash);
  }

  private stopClash(): void {
    for (const gid of CLASHES.flat()) {
      const unit = this.scene?.getGroupDis(gid);
      if (unit) unit.behavior = BattleConfig.UNIT_BEHAVIOR_STAND;
    }
  }

  /**
   * The group of a row, in the text form in which the server sends groups. `playerUid`: set only for the player's own
   * group.
   */
  private textOf(row: Row, playerUid = 0): string {
    const { gid, name, fakeBlood: health, grid } = row;
    const hero = row.leader || DEFAULT_HERO;
    const isDefender = row.type !== ATTACKS;
    // Defenders count as a player's group, because defending NPC groups would stand still.
    const mustWalk = playerUid > 0 || isDefender;
    return groupText({
      uId: gid,
      // "portrait:hero figure:soldier figure"
      look: `${hero}:${hero}:${TROOP}`,
      name,
      health,
      atLine: lineOf(row),
      atGrid: grid,
      party: isDefender ? Party.DEFENCE : Party.ATTACK,
      type: mustWalk ? PLAYERS_GROUP : NPC_GROUP,
      playerid: playerUid,
    });
  }

  /** Adds the player's group to the war and starts the battle. */
  addUser(heroId: number, name: string, gid: number): void {
    this.heroId = heroId || DEFAULT_HERO;
    this.name = name;
    this.playerGid = String(gid);
    if (this.scene) this.bringUser();
    else this.enterWhenOpened = () => this.bringUser();
  }

  /** The player's group joins the attackers. A moment later, it enters the battlefield. */
  private bringUser(): void {
    this.enterWhenOpened = null;
    timer.clearAll(this);
    this.stopClash();
    const script = TemplateReader.getTemplateArray(TemplateReader.GUIDE_CITYWAR).find(({ gid }) => gid === PLAYER);
    if (!script) return;
    const playerRow = this.asPlayer(script);
    this.atkGroupArr.push(playerRow);
    const line = lineOf(playerRow);
    this.groupNumChange('atk', line, 1, { waiting: true, total: true });
    // In a real war, the server would accept the group with this reply.
    const reply = message('ProtoCityWar.CityWarDispatchGroupResp', {
      cityId: MADE_UP_CITY,
      patchType: playerRow.type,
      line,
      groupUid: Number(this.playerGid),
      defId: String(this.heroId),
    });
    CityWarLogic.dispatchGroupResp(reply);
    timer.once(MS_BEFORE_ENTRY, this, this.enter, [playerRow, line]);
  }

  /** Fills a row of the script that stands for the player's group with the hero and the name that he has chosen. */
  private asPlayer(row: Row): Row {
    return { ...row, gid: this.playerGid, leader: this.heroId, name: this.name, grid: 1 };
  }

  /** The player's group enters the battlefield, and the first duel on each battle line begins. */
  private enter(playerRow: Row, line: number): void {
    const { scene, war } = this;
    if (scene) {
      scene.followCamera = true;
      scene.sim = this;
      scene.showJump();
    }
    war.guideState = TutorialWar.RUNNING;
    // The group no longer waits, but is still one of the attackers.
    this.groupNumChange('atk', line, -1, { waiting: true, total: false });
    // In a real war, the server would send this message.
    CityWarLogic.broadGroupAddResp({ groupInfo: this.textOf(playerRow, Number(this.playerGid)) });
    scene?.btnStateRefresh();

    const [attackers = []] = this.battleAtkArr;
    const [defenders = []] = this.battleDefArr;
    // Both lists are in the order of the battle lines, so opponents have the same index.
    attackers.forEach((attacker, i) => {
      const defender = defenders[i];
      if (defender) this.battle(attacker, defender);
    });
  }

  /**
   * Changes the displayed numbers of groups. `waiting`: of those that wait for the battle line. `total`: of all groups
   * of the side.
   */
  groupNumChange(
    side: 'atk' | 'def',
    line: number,
    change: number,
    counts: { waiting: boolean; total: boolean },
  ): void {
    const { war } = this;
    if (counts.waiting) (side === 'atk' ? war.atkLines : war.defLines)[line].num += change;
    if (counts.total) war[side === 'atk' ? 'atkLeft' : 'defNpcLeft'] += change;
    timer.callLater(this, this.showNumbers);
  }

  private showNumbers(): void {
    this.scene?.head.numRefresh(this.war);
  }

  /** Two groups fight a duel. The script says how much health each of them loses. */
  private battle(attackerRow: Row, defenderRow: Row): void {
    const attacker = this.war.getGroup(attackerRow.gid);
    const defender = this.war.getGroup(defenderRow.gid);
    if (!attacker || !defender) return;
    const atkHp = healthAfterDuel(attacker, attackerRow);
    const defHp = healthAfterDuel(defender, defenderRow);
    const { times: seconds, gp: wave } = attackerRow;
    CityWarLogic.broadBattleShowResp(
      message('ProtoCityWar.CityWarBroadBattleShowResp', {
        battleIds: `${attackerRow.gid},${defenderRow.gid}`,
        atkHp: BigInt(atkHp),
        defHp: BigInt(defHp),
        showSec: seconds,
      }),
    );
    // The result follows one second after the duel.
    const msUntilResult = ((seconds + 1) * CityWarLogic.TICK_TIME) / CityWarLogic.PLAY_SPEED;
    // Duels on several lines run at the same time: their timers must not replace each other.
    timer.once(msUntilResult, this, this.battleResult, [attacker, defender, atkHp, defHp, wave], false);
  }

  /** Ends a duel. The next wave's duel follows on this battle line. In the last wave, the player's duel ends the war. */
  private battleResult(
    attacker: CityWarGroupData,
    defender: CityWarGroupData,
    atkHp: number,
    defHp: number,
    wave: number,
  ): void {
    const hasAttackerFallen = !atkHp;
    const hasDefenderFallen = !defHp;
    // If both have fallen, the defender counts as the winner.
    const [winner, loser] = hasAttackerFallen ? [defender, attacker] : [attacker, defender];
    CityWarLogic.broadBattleResultResp({
      winGroupUid: Number(winner.uId),
      loseGroupUid: Number(loser.uId),
      // The player fights on the side of the attackers, who get a reward for a fallen defender.
      rewardStr: hasDefenderFallen ? TemplateReader.getGameConfig(Setting.DUEL_REWARD) : '',
    });
    const line = attacker.atLine;
    if (hasAttackerFallen) this.groupNumChange('atk', line, -1, { waiting: false, total: true });
    if (hasDefenderFallen) this.groupNumChange('def', line, -1, { waiting: false, total: true });

    const isPlayersDuel = [attacker, defender].some(({ uId }) => String(uId) === this.playerGid);
    // Waves are numbered from 1, so this is the index of the next one.
    const hasNextWave = !!this.battleAtkArr[wave] && !!this.battleDefArr[wave];
    if (hasNextWave) this.battleSoon(wave + 1, line);
    else if (isPlayersDuel) this.finish();
  }

  /** After a short pause, begins the duel of a wave on a battle line, if there is one. */
  private battleSoon(wave: number, line: number): void {
    const attacker = this.rowOnLine(this.battleAtkArr[wave - 1], line);
    const defender = this.rowOnLine(this.battleDefArr[wave - 1], line);
    if (!attacker || !defender) return;
    const pause = CityWarLogic.TICK_TIME / CityWarLogic.PLAY_SPEED;
    // `false`: the timers of the other battle lines keep running.
    timer.once(pause, this, this.battle, [attacker, defender], false);
  }

  /** The group of a wave that fights on a battle line. */
  private rowOnLine(wave: Row[], line: number): Row | undefined {
    const row = wave.find((one) => lineOf(one) === line);
    return row?.gid === PLAYER ? this.asPlayer(row) : row;
  }

  /** Skips to the end of the war. */
  jump(): void {
    timer.clearAll(this);
    this.finish();
  }

  /** Ends the war with a victory of the attackers. The numbers of groups in the result are made up. */
  private finish(): void {
    CityWarLogic.broadWarEndResp(
      message('ProtoCityWar.CityWarBroadWarEndResp', { atkCostNum: 9, atkLeftNum: 1, defCostNum: 10 }),
    );
  }

  /** Stops the script when the scene closes, so that it cannot change a later war. */
  stop(): void {
    timer.clearAll(this);
    this.enterWhenOpened = null;
  }

  end(): void {
    this.stop();
    this.forgetScript();
    this.scene?.closeInterface();
  }

  private forgetScript(): void {
    this.battleAtkArr = [];
    this.battleDefArr = [];
    this.atkGroupArr = [];
    this.defGroupArr = [];
  }
}
