import { CULTIVATE_ID } from '../../activity/ActivityCultivateLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showDiligence } from '../diligence';
import { batchCount, batchLimit, batchSteps, rewardsFor } from './expeditionRules';
import { healthOf, InstanceYXYZLogic, type ValourStage } from './InstanceYXYZLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const HELP_TEXT = 9900031;
const SWEEP_STAGES_TEXT = 908005;
const SWEEP_ALL_TEXT = 908009;
const BY_VIP_TEXT = 907035;
const BY_VIP_OR_LEVEL_TEXT = 906018;
const LIMIT_ALLOWS_MORE_TEXT = 908013;
const STAGES_AHEAD_TEXT = 908010;
const HEROES_CAN_FIGHT_TEXT = 909013;
const STAGES = [
  'btn_d0',
  'btn_d1',
  'btn_d2',
  'btn_d3',
  'btn_d4',
  'btn_d5',
  'btn_d6',
  'btn_d7',
  'btn_d8',
  'btn_d9',
  'btn_d10',
  'btn_d11',
] as const;
/** Number of different chest pictures. Later chests have more splendid pictures. */
const CHESTS = 4;
const LOCKED = 0;
const CLAIMABLE = 1;
const CLAIMED = 2;

/** Map of the expedition, with the enemies and rewards of the selected stage (battle). */
export class InstanceYXYZ extends QF_Dialog<'FuBen/ChapterYuanZheng'> {
  private selected = 0;

  constructor() {
    super('FuBen/ChapterYuanZheng');
    const { view } = this;
    view.getChild('lod_map').url = ResConfig.getInstanceBg('yxyzMap');
    view.getChild('lst_formation').setRenderer(this, this.onRenderFormation);
    STAGES.forEach((name, stage) => {
      const button = view.getChild(name);
      button.getChild('com_dungeon').onClick(this, this.onClickDungeon, [stage]);
      button.getChild('com_box').onClick(this, this.onClickPreviewBox, [stage]);
    });
    view.getChild('btn_enemies').onClick(this, () => this.stage && showEnemies(this.stage));
    view.getChild('btn_tiaozhan').onClick(this, () => InstanceYXYZLogic.fight());
    view.getChild('btn_reset').onClick(this, this.onClickReset);
    view.getChild('btn_batch').onClick(this, this.onClickBatch);
    view.getChild('btn_shop').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_YXYZ_SHOP));
  }

  override onClickHelp(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById2(
        HELP_TEXT,
        TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS_FROM),
        TemplateReader.getGameConfig(Setting.VALOUR_STAGES_SWEPT),
      ),
      button: this.m_btnHelp,
    });
  }

  private get run() {
    return InstanceYXYZLogic.data;
  }

  private get stage(): ValourStage | undefined {
    return this.run.objDenguon[this.selected];
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    InstanceYXYZLogic.sendInitMsg();
    this.onRenderDundeon();
    GameEventManager.on(GameEventType.INSTANCE_YXYZ_UPDATE, this, this.onRenderDundeon);
    showDiligence(this, this.view.getChild('btn_diligence'), CULTIVATE_ID.CULTIVATE_ID_YXYZ);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private onRenderDundeon(): void {
    const { run, view } = this;
    const stages = run.objDenguon;
    if (!stages.length) return;
    this.selected = Math.min(run.curPro, stages.length - 1);
    const boxes = run.boxRewards;
    STAGES.forEach((name, stage) => {
      const button = view.getChild(name);
      button.visible = stage < stages.length;
      const mark = button.getChild('com_dungeon');
      mark.title = String(stage + 1);
      mark.setPage('status', stage < run.curPro ? 0 : 1);
      mark.setPage('c_now', stage === run.curPro);
      mark.setPage('isTop', stage === run.maxPass);
      const box = boxes.get(stage + 1);
      button.setPage('c_box', box ? 1 : 0);
      if (!box) return;
      const chest = button.getChild('com_box');
      chest.setPage('cBox', box.idx < CHESTS ? box.idx + 1 : 0);
      chest.setPage('cState', stage >= run.curPro ? LOCKED : run.rewards.has(stage) ? CLAIMED : CLAIMABLE);
    });
    this.update();
  }

  private update(): void {
    const { run, view, stage, selected } = this;
    if (!stage) return;
    STAGES.forEach((name, i) =>
      view
        .getChild(name)
        .getChild('com_dungeon')
        .setPage('c_chosen', i === selected),
    );
    view.getChild('text_name').text = stage.name;
    view.getChild('text_level').text = TemplateReader.getLanguageById(Text.LEVEL_WORD) + stage.level;
    view.getChild('text_power').text = ComFunConfig.frameValue2(num(stage.power));
    view.getChild('lst_formation').numItems = stage.defense.length;
    const rewards = rewardsFor(TemplateReader.getTemplateArray(TemplateReader.FB_YUANZHENG), CharData.lv);
    fillRewards(view.getChild('list_rewards'), rewards[selected]);
    const isNow = selected === run.curPro;
    view.getChild('btn_tiaozhan').enabled = view.getChild('ani_button').visible = isNow;
    view.getChild('text_resetNum').text = TemplateReader.getLanguageById2(Text.RESETS_LEFT, run.resetsLeft);
    const reset = view.getChild('btn_reset');
    reset.enabled = run.resetsLeft > 0;
    reset.showRedPoint(reset.enabled && !isNow);
    const batch = view.getChild('btn_batch');
    const count = batchCount(run.maxPass, run.batchLimit, run.curPro);
    batch.enabled = !run.isBatch && count > 0;
    batch.title = batch.enabled
      ? TemplateReader.getLanguageById2(SWEEP_STAGES_TEXT, count)
      : TemplateReader.getLanguageById(Text.SWEEP);
    view.getChild('text_batchdesc').text = batchNote();
  }

  private onRenderFormation(index: number, cell: UiOf<'FuBen/ChapterYuanZheng.lst_formation_item'>): void {
    const enemy = this.stage!.defense[index];
    const health = healthOf(enemy);
    ComSlot.setComSlot(cell.getChild('com_slot'), `${GameDataConfig.COST_TYPE_HERO}:${enemy.heroId}`);
    cell.setPage('c_dead', health ? 0 : 1);
    cell.getChild('com_hp').max = 100;
    cell.getChild('com_hp').value = health;
  }

  private onClickDungeon(stage: number): void {
    const { run } = this;
    const enemy = run.objDenguon[stage];
    if (!enemy) return;
    if (stage > run.curPro) {
      showEnemies(enemy);
      return;
    }
    this.selected = stage;
    this.update();
    if (stage === run.curPro) InstanceYXYZLogic.fight();
  }

  private onClickPreviewBox(stage: number): void {
    const { run } = this;
    const BoxCom = this.view.getChild(STAGES[stage]).getChild('com_box');
    const state = stage >= run.curPro ? LOCKED : run.rewards.has(stage) ? CLAIMED : CLAIMABLE;
    if (state === CLAIMABLE) InstanceYXYZLogic.sendCampaignExpeditionPassRewardReq(stage);
    else if (state === LOCKED)
      openPanel(PanelManageIdx.COMMON_BOXREVIEW, {
        reward: run.boxRewards.get(stage + 1)?.rewards ?? '',
        ArrowState: 0,
        BoxCom,
      });
  }

  private onClickReset(): void {
    const { run } = this;
    const reason =
      run.curPro < run.maxPass ? STAGES_AHEAD_TEXT : run.isSurviveHero && !run.isAllPass ? HEROES_CAN_FIGHT_TEXT : null;
    if (!reason) InstanceYXYZLogic.sendReset();
    else askPlayer(Text.RESET, TemplateReader.getLanguageById(reason), () => InstanceYXYZLogic.sendReset());
  }

  /**
   * Sweeps the stages that the player has passed in earlier runs (passes them without a battle). If his limit allows
   * more stages, asks first: after further victories a sweep would pass more of them.
   */
  private onClickBatch(): void {
    const { run } = this;
    const sweep = () => InstanceYXYZLogic.sendExpeditionSweepAwayReq();
    const count = batchCount(run.maxPass, run.batchLimit, run.curPro);
    if (run.batchLimit > run.maxPass + 1)
      askPlayer(Text.SWEEP, TemplateReader.getLanguageById2(LIMIT_ALLOWS_MORE_TEXT, count), sweep);
    else sweep();
  }
}

function askPlayer(title: typeof Text.RESET | typeof Text.SWEEP, content: string, then: () => void): void {
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    title: TemplateReader.getLanguageById(title),
    content,
    okHandler: Callback.of(null, then),
  });
}

function showEnemies({ name, level, power, defense }: ValourStage): void {
  openPanel(PanelManageIdx.COMMON_TEAM_VIEW, {
    nPlayerName: name,
    nPlayerLv: level,
    nMaxPower: num(power),
    aryMember: defense.map((hero) => ({
      nHeroID: num(hero.heroId),
      nHeroLv: hero.level,
      nHeroStar: hero.star,
      nHeroHp: hero.hp,
      nArmyID: num(hero.soldierId),
      nArmyLv: 0,
      potential: hero.heroQuality,
    })),
  });
}

/** Says at which level or VIP level more stages can be swept (passed without a battle). */
function batchNote(): string {
  if (SysGameConfig.NOSHOWPAYFLAG) return '';
  const vip = TemplateReader.getTemplateArray(TemplateReader.VIP);
  if (vip.find(({ id }) => id === CharData.vipLv)?.yzBatch) return TemplateReader.getLanguageById(SWEEP_ALL_TEXT);
  const firstVipLevel = vip.find(({ yzBatch }) => yzBatch > 0)?.id ?? 0;
  const setting = TemplateReader.getGameConfig(Setting.VALOUR_SWEEPS);
  const steps = batchSteps(setting);
  const next = steps.find(({ level }) => level > CharData.lv);
  return batchLimit(setting, CharData.lv, 0) === Math.max(0, ...steps.map(({ stages }) => stages))
    ? TemplateReader.getLanguageById2(BY_VIP_TEXT, firstVipLevel)
    : TemplateReader.getLanguageById2(BY_VIP_OR_LEVEL_TEXT, firstVipLevel, next?.level ?? 0, next?.stages ?? 0);
}
