import { ComFunConfig } from '../../core/ComFunConfig';
import { countryName } from '../../core/countries';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { skillName } from '../../core/names';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { FrameAnimation } from '../../engine/FrameAnimation';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CampData } from '../../hero/troops/CampData';
import { HeroData } from '../../hero/heroes/HeroData';
import { heroesById } from '../../hero/heroes/ownHeroes';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { type Artifact } from '../ownArtifacts';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { ArtifactMelting } from './ArtifactMelting';
import { ArtifactRefining } from './ArtifactRefining';
import { ArtifactStones } from './ArtifactStones';
import { drawSkill, drawGain } from './lines';
import { ArtifactTab, type TempleArtifactDetailData } from './records';

const { API } = Proto;
const OWNED_TEXT = 105739;
const NO_STONE_TEXT = 703095;
const REFINING_OPENS_TEXT = 302008;
const FRAME_MS = 200;
const PIVOT_X = 230;
const PIVOT_Y = 280;
const HIGHEST_DESCRIBED_LEVEL = 101;

export type Detail = UiComponent<'Temple/com_godWeapon'>;

/** One artifact, with four pages: its story, its stones, melting and refining. */
export class TempleArtifactDetail extends QF_Dialog<'Temple/com_godWeapon'> {
  record!: TempleArtifactDetailData;
  row!: RowOf<'TempleWeapon'>;
  artifact: Artifact | undefined;
  readonly stones = new ArtifactStones(this);
  readonly melting = new ArtifactMelting(this);
  readonly refining = new ArtifactRefining(this);
  private readonly levelStoneAry = Artifacts.getStoneD();
  private readonly picture = new FrameAnimation();
  private props: ReturnType<typeof Artifacts.transProp> = [];

  constructor() {
    super('Temple/com_godWeapon');
    const { view } = this;
    this.picture.interval = FRAME_MS;
    this.picture.pivot.set(PIVOT_X, PIVOT_Y);
    this.picture.scale.set(0.62);
    view.getChild('img_shenqiPos').node.addChild(this.picture);
    view.getChild('font_btn').onClick(this, () => this.showNeighbour(-1));
    view.getChild('next_btn').onClick(this, () => this.showNeighbour(1));
    view.getChild('lst_type').on('clickitem', this, () => {
      this.stones.showLimited();
      this.getTabDetail(true);
    });
    view
      .getChild('lst_prop')
      .setRenderer(this, (i: number, line: UiOf<'Temple/value_line'>) => drawGain(line, ...this.props[i]));
    view.getChild('com_skill').onClick(this, () => this.getSkillDes(0));
    view.getChild('com_skill2').onClick(this, () => this.getSkillDes(1));
    view.getChild('btn_temp').onClick(this, () => prompt(NO_STONE_TEXT));
    view
      .getChild('btn_tempCL')
      .onClick(this, () =>
        prompt(REFINING_OPENS_TEXT, FunctionManage.inst.getOpenLV(FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH)),
      );
    view.getChild('btn_forward').onClick(this, this.findStones);
    this.stones.bind();
    this.melting.bind();
    this.refining.bind();
  }

  get tab(): ArtifactTab {
    return this.view.getController('c_tab').selectedIndex;
  }

  set tab(tab: ArtifactTab) {
    this.view.setPage('c_tab', tab);
  }

  override onDisplay(record: TempleArtifactDetailData): boolean {
    super.onDisplay(record);
    this.record = record;
    for (const code of [
      API.ProtoWeapon_WeaponInlayReq,
      API.ProtoWeapon_WeaponSwallowReq,
      API.ProtoWeapon_WeaponOnKeyInlayReq,
    ])
      GameEventManager.onMsg(code, this, this.stonesChanged);
    GameEventManager.on(GameEventType.TEMPLE_ARTIFACT, this, () => {
      const { target, meltStone } = this.melting;
      this.getTabDetail(true);
      this.melting.restoreSelection(target, meltStone);
    });
    GameEventManager.onMsg(API.ProtoWeapon_WeaponPushStoneInfoReq, this, () => {
      this.stones.update();
      this.melting.enableStoneSelection();
      this.belongingsChanged();
    });
    GameEventManager.on(GameEventType.RH_TEMPLEARTIFACT, this, () => {
      this.tab = ArtifactTab.MELT;
      this.getTabDetail(false);
    });
    GameEventManager.onMsg(API.ProtoWeapon_WeaponQuenchingReq, this, () => this.refined(false));
    GameEventManager.onMsg(API.ProtoWeapon_WeaponUpgradeStarReq, this, () => this.refined(true));
    this.openArtifact();
    return true;
  }

  protected override belongingsChanged(): void {
    if (this.tab === ArtifactTab.STORY) this.showStory();
    this.refining.updataItem();
    this.drawTabs();
    this.drawArrows();
  }

  override onHide(): void {
    super.onHide();
    this.refining.stopRoll();
  }

  private showNeighbour(by: -1 | 1): void {
    const idx = this.record.idx + by;
    if (idx < 1 || idx > Artifacts.totalArtifactNum) return;
    Object.assign(this.record, { idx, id: 100 * idx });
    this.openArtifact();
  }

  private openArtifact(): void {
    const { view, record } = this;
    const { id } = record;
    this.row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id)!;
    this.artifact = Artifacts.getSkillByIdx(id);
    this.drawTitle();
    const url = ResConfig.getArtifactUrl(id / 100);
    this.picture.clear();
    this.picture.loadAtlas(
      url,
      Callback.of(null, () => this.picture.play(0, true, url)),
    );
    this.drawArrows();
    if (Artifacts.isNull(id) && this.tab === ArtifactTab.MELT) {
      this.tab = ArtifactTab.STORY;
      prompt(NO_STONE_TEXT);
    }
    view.setPage('btn_Select', 0);
    this.stones.lastSelectIdx = 0;
    this.stones.showLimited();
    this.getTabDetail(true);
    view.getChild('com_power').getChild('text_power').text = ComFunConfig.frameValue2(Artifacts.getPowerByIdx(id));
    this.refreshSkill();
  }

  private drawTitle(): void {
    const numeral = GameDataConfig.CHINA_NUM[(this.artifact?.rank ?? 0) - 1];
    this.view.getChild('text_title').text = numeral
      ? TemplateReader.getLanguageById2(Text.NAME_AND_STAR, this.row.name, TemplateReader.getLanguageById(numeral))
      : this.row.name;
  }

  private drawArrows(): void {
    const { id, idx } = this.record;
    const before = this.view.getChild('font_btn');
    const next = this.view.getChild('next_btn');
    before.visible = idx > 1;
    before.showRedPoint(Artifacts.getALLSingleRed(id - 100));
    next.visible = idx < Artifacts.totalArtifactNum && CharData.lv >= Artifacts.getArtiLvById(id + 100);
    next.showRedPoint(Artifacts.getALLSingleRed(id + 100));
  }

  drawTabs(): void {
    const { id } = this.record;
    const isNull = Artifacts.isNull(id);
    const canRefine = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH);
    const dots = [
      false,
      Artifacts.isShowRedPoint(id),
      !isNull && Artifacts.isLevelUp(id),
      Artifacts.isCanStarUp(id) ? Artifacts.getTempleCLStar(id) : Artifacts.getTempleCL(id),
    ];
    this.view.getChild('lst_type').children.forEach((row, i) => {
      const item = row as UiOf<'Temple/detail_tab'>;
      item.name = `tab_${i}`;
      item.setPage('c_reddot', dots[i]);
      item.enabled = !(i === ArtifactTab.MELT && isNull) && !(i === ArtifactTab.REFINE && !canRefine);
    });
    this.view.getChild('btn_temp').visible = isNull;
    this.view.getChild('btn_tempCL').visible = !canRefine;
  }

  /**
   * Draws the current page. With `chooses`, the page selects one of the artifact's sites (places for god stones)
   * automatically.
   */
  getTabDetail(chooses: boolean): void {
    const { view, tab } = this;
    if (tab === ArtifactTab.STORY || tab === ArtifactTab.REFINE) view.setPage('btn_Select', 0);
    this.melting.clear();
    if (tab === ArtifactTab.STORY) this.showStory();
    else if (tab === ArtifactTab.MELT) this.melting.build(chooses);
    else if (tab === ArtifactTab.REFINE) this.refining.initCL();
    this.stones.initXQ(chooses);
    if (tab === ArtifactTab.STONES || tab === ArtifactTab.MELT) this.stones.initBag(true);
    this.stones.RHRedPoint();
    this.drawTabs();
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  private showStory(): void {
    const { view, row } = this;
    const country = TemplateReader.getLanguageById(countryName(row.country));
    const heroes = HeroData.getHeroByJob(0, Object.values(heroesById), row.country).length;
    const troops = CampData.inst.getActiveArmy(0, row.country).length;
    view.getChild('text_des').text = row.desc;
    view.getChild('text_own_desc').text = TemplateReader.getLanguageById2(OWNED_TEXT, heroes, country, troops, country);
    this.props = Artifacts.transProp(Artifacts.getArtifactProp(this.record.id));
    view.getChild('lst_prop').numItems = this.props.length;
  }

  private stonesChanged(): void {
    const { id } = this.record;
    this.artifact = Artifacts.getSkillByIdx(id);
    this.drawTabs();
    this.rollPower();
    this.refreshSkill();
    this.drawArrows();
  }

  private rollPower(): void {
    const { id } = this.record;
    const before = Artifacts.gettLastPowerByIdx(id);
    const now = Artifacts.getPowerByIdx(id);
    if (before !== now)
      ManageBasis.TweenEffect?.playNum(before, now, this.view.getChild('com_power').getChild('text_power'));
  }

  private refined(isStar: boolean): void {
    this.artifact = Artifacts.getSkillByIdx(this.record.id);
    this.rollPower();
    if (this.tab === ArtifactTab.REFINE) this.refining.initCL();
    if (isStar) {
      this.drawTitle();
      const clip = this.view.getChild('ani_godWeapon');
      clip.visible = true;
      clip.playing = true;
      clip.setPlaySettings(
        0,
        -1,
        1,
        -1,
        Callback.of(null, () => (clip.visible = false)),
      );
    }
    this.drawTabs();
  }

  // Skill of the artifact

  private refreshSkill(): void {
    const { view, artifact } = this;
    const hasSkill = !!artifact?.skillId;
    for (const name of ['com_skill', 'com_skill2', 'skillname', 'skillname2', 'com_des'] as const)
      view.getChild(name).visible = hasSkill;
    if (!artifact || !hasSkill) return;
    artifact.lv ||= 1;
    view.setPage('c_state', artifact.realLv + 1 > GameDataConfig.GodSkillLv);
    const name = skillName(artifact.skillId);
    drawSkill(view.getChild('com_skill').getChild('comSlot'), artifact.skillId, artifact.realLv);
    drawSkill(view.getChild('com_skill2').getChild('comSlot'), this.nextSkill, artifact.realLv + 1);
    view.getChild('skillname').text = view.getChild('skillname2').text = name;
    this.getSkillDes(0);
  }

  private get nextSkill(): number {
    const next = Artifacts.getSkillByLevelID(this.record.id, this.artifact!.lv + 1);
    return next === -1 ? this.artifact!.skillId : next;
  }

  private getSkillDes(which: 0 | 1): void {
    const { view, artifact } = this;
    if (!artifact) return;
    let level = artifact.lv;
    if (which && artifact.realLv < 10) {
      const stone = Artifacts.getStoneData(this.row.country, artifact.realLv, this.levelStoneAry);
      if (stone) level = Number(stone.data.split(':')[1]) + 1;
    }
    view.getChild('com_skill').selected = !which;
    view.getChild('com_skill2').selected = !!which;
    view.getChild('com_des').title = HeroData.getTempleDesc(
      which ? this.nextSkill : artifact.skillId,
      Math.min(level, HIGHEST_DESCRIBED_LEVEL),
    );
  }

  private findStones(): void {
    const [first] = TemplateReader.getDropFromById(Artifacts.jumpID) ?? [];
    if (!first) return;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_INFO);
    ManageBasis.PanelManage.Jump(first.pl_id, first.pl_param);
  }

  /** The first stone of the list, to which the tutorial points. */
  selectGodStone(): UiComponent | null {
    return this.stones.selectGodStone();
  }
}
