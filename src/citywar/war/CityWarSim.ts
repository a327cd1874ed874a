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
import { decode } from '../../proto/Proto';
import { CityWarLogic } from '../CityWarLogic';
import type { CityWarDialog } from './CityWarDialog';
import { CityWarData, LINES, TutorialWar } from './CityWarData';
import { CityWarGroupData } from './CityWarGroupData';

type Row = TableRows['GUIDE_CITYWAR'];

const MADE_UP_CITY = 999999;
const PLAYER = '-1';
const ATTACKS = 1;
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

const lineOf = ({ id }: Pick<Row, 'id'>): number => (id % 3 || 3) - 1;

/** Simulated city war of the tutorial; it runs only in the client. */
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

  private get scene(): CityWarDialog | null {
    const panel = ManageBasis.PanelManage.getPanelById(PanelManageIdx.CITY_WAR_DLG, false);
    return panel?.parent && panel.visible ? panel : null;
  }

  display(): void {
    timer.clearAll(this);
    this.enterWhenOpened = null;
    this.battleAtkArr = [];
    this.battleDefArr = [];
    this.atkGroupArr = [];
    this.defGroupArr = [];
    this.playerGid = '';
    const war = (CityWarLogic.cityWarData = new CityWarData());
    const reward = TemplateReader.getGameConfig(Setting.DUEL_REWARD);
    war.data = Object.assign(decode('ProtoCityWar.CityWarEnterResp', new Uint8Array()), {
      cityId: MADE_UP_CITY,
      warType: 1,
      defNpcLeft: GUARDS,
      defTotalNpc: GUARDS,
      lineCantMove: '10,10,10',
      lineFirstAtk: '0,0,0',
    });
    Object.assign(war, {
      cityName: cityName(1),
      cid: 1,
      atkReward: reward,
      guideState: TutorialWar.WAITING,
      myType: ATTACKS,
      atkName: TemplateReader.getLanguageById(OWN_ARMY_TEXT),
      defName: TemplateReader.getLanguageById(REBELS_TEXT),
    });
    this.readScript();
    for (const row of [...this.atkGroupArr, ...this.defGroupArr]) war.addGroup(CityWarGroupData.of(this.textOf(row)));
    for (const line of LINES) CityWarLogic.refreshLineTarget(line);
    war.atkLeft = this.atkGroupArr.length;
    war.defNpcLeft = this.defGroupArr.length;
    CityWarLogic.PLAY_SPEED = SPEED;
    openPanel(PanelManageIdx.CITY_WAR_DLG, { cityData: war }, Callback.of(this, this.opened));
    ManageBasis.classes.WMap_City.Attack_City_ID.clear();
  }

  private readScript(): void {
    for (const row of TemplateReader.getTemplateArray(TemplateReader.GUIDE_CITYWAR)) {
      const isAttack = row.type === ATTACKS;
      const groups = isAttack ? this.atkGroupArr : this.defGroupArr;
      if (row.gid !== PLAYER && !groups.some(({ gid }) => gid === row.gid)) groups.push({ ...row });
      const waves = isAttack ? this.battleAtkArr : this.battleDefArr;
      (waves[row.gp - 1] ??= []).push({ ...row });
    }
  }

  private opened(): void {
    const { scene } = this;
    if (!scene) return;
    scene.sim = this;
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

  private textOf({ gid, leader, name, fakeBlood, grid, type, ...row }: Row, player = 0): string {
    const isAttack = type === ATTACKS;
    const look = `${leader || DEFAULT_HERO}:${leader || DEFAULT_HERO}:${TROOP}`;
    const kind = player ? 1 : Number(!isAttack);
    return [
      gid,
      look,
      name,
      fakeBlood,
      fakeBlood,
      lineOf(row),
      grid,
      0,
      Number(!isAttack),
      kind,
      0,
      0,
      player,
      0,
    ].join();
  }

  /** Adds the player's group to the war and starts the battle. */
  addUser(heroId: number, name: string, gid: number): void {
    this.heroId = heroId || DEFAULT_HERO;
    this.name = name;
    this.playerGid = String(gid);
    if (this.scene) this.bringUser();
    else this.enterWhenOpened = () => this.bringUser();
  }

  private bringUser(): void {
    this.enterWhenOpened = null;
    timer.clearAll(this);
    this.stopClash();
    const script = TemplateReader.getTemplateArray(TemplateReader.GUIDE_CITYWAR).find(({ gid }) => gid === PLAYER);
    if (!script) return;
    const playerRow = this.asPlayer(script);
    (playerRow.type === ATTACKS ? this.atkGroupArr : this.defGroupArr).push(playerRow);
    const line = lineOf(playerRow);
    this.groupNumChange('atk', line, 1, true, true);
    CityWarLogic.dispatchGroupResp(
      Object.assign(decode('ProtoCityWar.CityWarDispatchGroupResp', new Uint8Array()), {
        cityId: MADE_UP_CITY,
        patchType: playerRow.type,
        line,
        groupUid: Number(this.playerGid),
        defId: String(this.heroId),
      }),
    );
    timer.once(MS_BEFORE_ENTRY, this, this.enter, [playerRow, line]);
  }

  private asPlayer(row: Row): Row {
    return { ...row, gid: this.playerGid, leader: this.heroId, name: this.name, grid: 1 };
  }

  private enter(playerRow: Row, line: number): void {
    const { scene, war } = this;
    if (scene) {
      scene.followCamera = true;
      scene.sim = this;
      scene.showJump();
    }
    war.guideState = TutorialWar.RUNNING;
    this.groupNumChange('atk', line, -1, true, false);
    CityWarLogic.broadGroupAddResp({ groupInfo: this.textOf(playerRow, Number(this.playerGid)) });
    scene?.btnStateRefresh();
    this.battleAtkArr[0]?.forEach((attacker, i) => {
      const defender = this.battleDefArr[0]?.[i];
      if (defender) this.battle(attacker, defender);
    });
  }

  groupNumChange(side: 'atk' | 'def', line: number, change: number, waiting: boolean, total: boolean): void {
    const { war } = this;
    if (waiting) (side === 'atk' ? war.atkLines : war.defLines)[line].num += change;
    if (total) war[side === 'atk' ? 'atkLeft' : 'defNpcLeft'] += change;
    timer.callLater(this, this.showNumbers);
  }

  private showNumbers(): void {
    this.scene?.numRefresh(this.war);
  }

  private battle(a: Row, d: Row): void {
    const attacker = this.war.getGroup(a.gid);
    const defender = this.war.getGroup(d.gid);
    if (!attacker || !defender) return;
    const healthLeft = (group: CityWarGroupData, { blood }: Row) =>
      Math.max(0, group.hp - Math.ceil((blood / 100) * group.maxhp));
    const atkHp = healthLeft(attacker, a);
    const defHp = healthLeft(defender, d);
    CityWarLogic.broadBattleShowResp(
      Object.assign(decode('ProtoCityWar.CityWarBroadBattleShowResp', new Uint8Array()), {
        battleIds: `${a.gid},${d.gid}`,
        atkHp: BigInt(atkHp),
        defHp: BigInt(defHp),
        showSec: a.times,
      }),
    );
    const length = ((a.times + 1) * CityWarLogic.TICK_TIME) / CityWarLogic.PLAY_SPEED;
    timer.once(length, this, this.battleResult, [attacker, defender, atkHp, defHp, a.gp], false);
  }

  private battleResult(
    attacker: CityWarGroupData,
    defender: CityWarGroupData,
    atkHp: number,
    defHp: number,
    wave: number,
  ): void {
    const [winner, loser] = atkHp ? [attacker, defender] : [defender, attacker];
    CityWarLogic.broadBattleResultResp({
      winGroupUid: Number(winner.uId),
      loseGroupUid: Number(loser.uId),
      rewardStr: defHp ? '' : TemplateReader.getGameConfig(Setting.DUEL_REWARD),
    });
    if (!atkHp) this.groupNumChange('atk', attacker.atLine, -1, false, true);
    if (!defHp) this.groupNumChange('def', attacker.atLine, -1, false, true);
    const hasNext = !!this.battleAtkArr[wave] && !!this.battleDefArr[wave];
    const isPlayers = [attacker, defender].some(({ uId }) => String(uId) === this.playerGid);
    if (!hasNext) {
      if (isPlayers) this.finish();
      return;
    }
    const next = (rows: Row[]) => {
      const row = rows.find((one) => lineOf(one) === attacker.atLine);
      return row?.gid === PLAYER ? this.asPlayer(row) : row;
    };
    const a = next(this.battleAtkArr[wave]);
    const d = next(this.battleDefArr[wave]);
    if (a && d) timer.once(CityWarLogic.TICK_TIME / CityWarLogic.PLAY_SPEED, this, this.battle, [a, d], false);
  }

  /** Skips to the end of the war. */
  jump(): void {
    timer.clearAll(this);
    this.finish();
  }

  private finish(): void {
    CityWarLogic.broadWarEndResp(
      Object.assign(decode('ProtoCityWar.CityWarBroadWarEndResp', new Uint8Array()), {
        atkCostNum: 9,
        atkLeftNum: 1,
        defCostNum: 10,
      }),
    );
  }

  /** Stops the script when the scene closes, so that it cannot change a later war. */
  stop(): void {
    timer.clearAll(this);
    this.enterWhenOpened = null;
  }

  end(): void {
    this.stop();
    this.battleAtkArr = [];
    this.battleDefArr = [];
    this.atkGroupArr = [];
    this.defGroupArr = [];
    this.scene?.closeInterface();
  }
}
