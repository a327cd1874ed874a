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
/** Page of the controller `btn_Select`, which otherwise has the number of the selected site. */
const NO_SITE = 0;
/** Artifacts have the ids 100, 200, …, 900. */
const ID_STEP = 100;

enum SkillLevel {
  PRESENT,
  NEXT,
}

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
      .setRenderer(this, (i: number, line: UiOf<'Temple/story_line'>) => drawGain(line, ...this.props[i]));
    view.getChild('com_skill').onClick(this, () => this.getSkillDes(SkillLevel.PRESENT));
    view.getChild('com_skill2').onClick(this, () => this.getSkillDes(SkillLevel.NEXT));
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

  /** Opens the artifact `record.id`. */
  override onDisplay(record: TempleArtifactDetailData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.listen();
    this.openArtifact();
    return true;
  }

  /** Keeps the open pages up to date when artifacts and stones change. */
  private listen(): void {
    for (const code of [
      API.ProtoWeapon_WeaponInlayReq,
      API.ProtoWeapon_WeaponSwallowReq,
      API.ProtoWeapon_WeaponOnKeyInlayReq,
    ])
      GameEventManager.onMsg(code, this, this.stonesChanged);
    GameEventManager.on(GameEventType.TEMPLE_ARTIFACT, this, () => this.artifactsChanged());
    GameEventManager.onMsg(API.ProtoWeapon_WeaponPushStoneInfoReq, this, () => this.stonesReceived());
    GameEventManager.on(GameEventType.RH_TEMPLEARTIFACT, this, () => this.openMelting());
    GameEventManager.onMsg(API.ProtoWeapon_WeaponQuenchingReq, this, () => this.refined({ hasNewStar: false }));
    GameEventManager.onMsg(API.ProtoWeapon_WeaponUpgradeStarReq, this, () => this.refined({ hasNewStar: true }));
  }

  /** Draws the current page with the new state. The stones that the player has selected for melting stay selected. */
  private artifactsChanged(): void {
    const { target, meltStone } = this.melting;
    const choosesSite = true;
    this.getTabDetail(choosesSite);
    this.melting.restoreMaterials(target, meltStone);
  }

  /** Called when the server has sent new or changed stones. */
  private stonesReceived(): void {
    this.stones.update();
    this.melting.updateAutomaticButton();
    this.belongingsChanged();
  }

  /** Called when the player has tapped "Melt" in the details of a stone. */
  private openMelting(): void {
    this.tab = ArtifactTab.MELT;
    const choosesSite = false;
    this.getTabDetail(choosesSite);
  }

  /** Called when the player has selected a site beside the story: opens the page where stones are set. */
  openStones(): void {
    this.tab = ArtifactTab.STONES;
    const choosesSite = false;
    this.getTabDetail(choosesSite);
  }

  protected override belongingsChanged(): void {
    if (this.tab === ArtifactTab.STORY) this.showStory();
    this.refining.updataItem();
    this.drawTabs();
    this.drawArrows();
  }

  override onHide(): void {
    super.onHide();
    this.refining.starTexts.stopRoll();
  }

  private showNeighbour(by: -1 | 1): void {
    const idx = this.record.idx + by;
    if (idx < 1 || idx > Artifacts.totalArtifactNum) return;
    Object.assign(this.record, { idx, id: ID_STEP * idx });
    this.openArtifact();
  }

  /**
   * Stones are melted on the page `MELT`. If the artifact has none, opens its story instead and tells the player why.
   */
  private leaveMeltingWithoutStones(): void {
    const hasNoStones = Artifacts.isNull(this.record.id);
    if (!hasNoStones || this.tab !== ArtifactTab.MELT) return;
    this.tab = ArtifactTab.STORY;
    prompt(NO_STONE_TEXT);
  }

  /** Shows the artifact `record.id` when the window opens and when the player changes to the artifact beside it. */
  private openArtifact(): void {
    const { id } = this.record;
    this.row = TemplateReader.getTemplateById(TemplateReader.TEMPLE_WEAPON, id)!;
    this.artifact = Artifacts.getSkillByIdx(id);
    this.drawTitle();
    this.playPicture(id);
    this.drawArrows();
    this.leaveMeltingWithoutStones();
    this.unselectSite();
    const choosesSite = true;
    this.getTabDetail(choosesSite);
    const power = ComFunConfig.frameValue2(Artifacts.getPowerByIdx(id));
    this.view.getChild('com_power').getChild('text_power').text = power;
    this.refreshSkill();
  }

  private unselectSite(): void {
    this.view.setPage('btn_Select', NO_SITE);
    this.stones.lastSelectIdx = NO_SITE;
    // The list of stones is short until the player selects a site.
    this.stones.showLimited();
  }

  private playPicture(artifact: number): void {
    const url = ResConfig.getArtifactUrl(artifact / ID_STEP);
    this.picture.clear();
    this.picture.loadAtlas(
      url,
      Callback.of(null, () => this.picture.play(url)),
    );
  }

  /** Shows the artifact's name with its star. An artifact without a star has only its name. */
  private drawTitle(): void {
    const { name } = this.row;
    const star = this.artifact?.rank ?? 0;
    const numeralText = GameDataConfig.CHINA_NUM[star - 1];
    this.view.getChild('text_title').text = numeralText
      ? TemplateReader.getLanguageById2(Text.NAME_AND_STAR, name, TemplateReader.getLanguageById(numeralText))
      : name;
  }

  /**
   * Draws the arrows that lead to the artifacts beside this one, with a red dot if something can be improved there.
   * The next one must be unlocked.
   */
  private drawArrows(): void {
    const { id, idx } = this.record;
    const previousArrow = this.view.getChild('font_btn');
    const nextArrow = this.view.getChild('next_btn');
    const [previous, next] = [id - ID_STEP, id + ID_STEP];
    previousArrow.visible = idx > 1;
    previousArrow.showRedPoint(Artifacts.getALLSingleRed(previous));
    nextArrow.visible = idx < Artifacts.totalArtifactNum && CharData.lv >= Artifacts.getArtiLvById(next);
    nextArrow.showRedPoint(Artifacts.getALLSingleRed(next));
  }

  /** Red dots by tab: whether the player can improve something on that page. */
  private redDots(): Record<ArtifactTab, boolean> {
    const { id } = this.record;
    const hasBetterStone = Artifacts.isShowRedPoint(id);
    const canRaiseStone = Artifacts.isLevelUp(id);
    // An artifact that is fully refined needs its next star before it can be refined again.
    const isFullyRefined = Artifacts.isCanStarUp(id);
    const canPayForNextStep = isFullyRefined ? Artifacts.getTempleCLStar(id) : Artifacts.getTempleCL(id);
    return {
      [ArtifactTab.STORY]: false,
      [ArtifactTab.STONES]: hasBetterStone,
      [ArtifactTab.MELT]: canRaiseStone,
      [ArtifactTab.REFINE]: canPayForNextStep,
    };
  }

  /** Draws the tabs. Melting needs a stone in the artifact, and refining is unlocked by the player's level. */
  drawTabs(): void {
    const canMelt = !Artifacts.isNull(this.record.id);
    const canRefine = FunctionManage.inst.IsOpen(FunctionManageIdx.TEMPLE_ARTIFACT_REFRESH);
    const redDots = this.redDots();
    this.view.getChild('lst_type').children.forEach((row, tab: ArtifactTab) => {
      const item = row as UiOf<'Temple/detail_tab'>;
      item.name = `tab_${tab}`;
      item.setPage('c_reddot', redDots[tab]);
      if (tab === ArtifactTab.MELT) item.enabled = canMelt;
      else item.enabled = tab !== ArtifactTab.REFINE || canRefine;
    });
    // Two buttons lie over the disabled tabs. A tap on them explains what is missing.
    this.view.getChild('btn_temp').visible = !canMelt;
    this.view.getChild('btn_tempCL').visible = !canRefine;
  }

  /**
   * Draws the current page, and the artifact's sites (places for god stones). The sites are visible on all pages, but the
   * player selects one only to set or melt stones. With `choosesSite`, these two pages select a site if none is selected.
   */
  getTabDetail(choosesSite: boolean): void {
    const { tab } = this;
    const needsSite = tab === ArtifactTab.STONES || tab === ArtifactTab.MELT;
    if (!needsSite) this.view.setPage('btn_Select', NO_SITE);
    this.melting.setMaterials([]);
    if (tab === ArtifactTab.MELT && choosesSite) this.stones.selectFilledSite();
    this.drawPage(tab);
    this.stones.draw({ choosesSite, hasList: needsSite });
    this.drawTabs();
    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  private drawPage(tab: ArtifactTab): void {
    if (tab === ArtifactTab.STORY) this.showStory();
    else if (tab === ArtifactTab.MELT) this.melting.chooseTarget();
    else if (tab === ArtifactTab.REFINE) this.refining.initCL();
  }

  /** Shows the artifact's story, its attributes, and how many heroes and troops of its country the player has. */
  private showStory(): void {
    const { view, row } = this;
    const country = TemplateReader.getLanguageById(countryName(row.country));
    const anyJob = 0;
    const heroes = HeroData.getHeroByJob(anyJob, Object.values(heroesById), row.country).length;
    const troops = CampData.inst.getActiveArmy(anyJob, row.country).length;
    view.getChild('text_des').text = row.desc;
    view.getChild('text_own_desc').text = TemplateReader.getLanguageById2(OWNED_TEXT, heroes, country, troops, country);
    this.props = Artifacts.transProp(Artifacts.getArtifactProp(this.record.id));
    view.getChild('lst_prop').numItems = this.props.length;
  }

  /** Called after stones were set, taken out or melted: the artifact's power and skill may have changed. */
  private stonesChanged(): void {
    const { id } = this.record;
    this.artifact = Artifacts.getSkillByIdx(id);
    this.drawTabs();
    this.rollPower();
    this.refreshSkill();
    this.drawArrows();
  }

  /** Counts the shown power up or down to its new value. */
  private rollPower(): void {
    const { id } = this.record;
    const before = Artifacts.gettLastPowerByIdx(id);
    const now = Artifacts.getPowerByIdx(id);
    if (before !== now)
      ManageBasis.TweenEffect.playNum(before, now, this.view.getChild('com_power').getChild('text_power'));
  }

  /** Called after the artifact was refined or has gained a star. */
  private refined({ hasNewStar }: { hasNewStar: boolean }): void {
    this.artifact = Artifacts.getSkillByIdx(this.record.id);
    // Counts the shown power up to its new value.
    this.rollPower();
    const isRefiningPageOpen = this.tab === ArtifactTab.REFINE;
    if (isRefiningPageOpen) this.refining.initCL();
    if (hasNewStar) {
      this.drawTitle();
      this.view.getChild('ani_godWeapon').playOnce();
    }
    this.drawTabs();
  }

  // Skill of the artifact

  /** Shows the artifact's skill at its present and its next level, and describes the present one. */
  private refreshSkill(): void {
    const { view, artifact } = this;
    const hasSkill = !!artifact?.skillId;
    for (const name of ['com_skill', 'com_skill2', 'skillname', 'skillname2', 'com_des'] as const)
      view.getChild(name).visible = hasSkill;
    if (!artifact || !hasSkill) return;
    // `getSkillDes` describes the skill at the server's level `lv`, which may be missing.
    artifact.lv ||= 1;
    this.drawSkillLevels(artifact);
    this.getSkillDes(SkillLevel.PRESENT);
  }

  /** Shows the artifact's skill at the level of the stone in the artifact, and at the next level. */
  private drawSkillLevels({ skillId: skill, realLv: level }: Artifact): void {
    const { view } = this;
    const isHighestLevel = level >= GameDataConfig.GodSkillLv;
    view.setPage('c_state', isHighestLevel);
    drawSkill(view.getChild('com_skill').getChild('comSlot'), skill, level);
    drawSkill(view.getChild('com_skill2').getChild('comSlot'), this.nextSkill, level + 1);
    view.getChild('skillname').text = view.getChild('skillname2').text = skillName(skill);
  }

  private get nextSkill(): number {
    const next = Artifacts.getSkillByLevelID(this.record.id, this.artifact!.lv + 1);
    return next === -1 ? this.artifact!.skillId : next;
  }

  /** Level that the next skill stone gives to the artifact's skill; the present level if there is no better stone. */
  private nextSkillLevel({ lv, realLv }: Artifact): number {
    const isHighest = realLv >= GameDataConfig.GodSkillLv;
    const nextStone = isHighest ? undefined : Artifacts.getStoneData(this.row.country, realLv, this.levelStoneAry);
    if (!nextStone) return lv;
    // "country:level"
    const [, stoneLevel] = nextStone.data.split(':');
    return Number(stoneLevel) + 1;
  }

  /** Describes the artifact's skill at its present or at its next level, and marks this level as selected. */
  private getSkillDes(which: SkillLevel): void {
    const { view, artifact } = this;
    if (!artifact) return;
    const isNext = which === SkillLevel.NEXT;
    const skill = isNext ? this.nextSkill : artifact.skillId;
    const level = isNext ? this.nextSkillLevel(artifact) : artifact.lv;
    view.getChild('com_skill').selected = !isNext;
    view.getChild('com_skill2').selected = isNext;
    view.getChild('com_des').title = HeroData.getTempleDesc(skill, Math.min(level, HIGHEST_DESCRIBED_LEVEL));
  }

  /** Leads the player to the place in the game where he can get god stones. */
  private findStones(): void {
    const [source] = TemplateReader.getDropFromById(Artifacts.jumpID) ?? [];
    if (!source) return;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_INFO);
    ManageBasis.PanelManage.Jump(source.pl_id, source.pl_param);
  }

  /** The first stone of the list, to which the tutorial points. */
  selectGodStone(): UiComponent | null {
    return this.stones.selectGodStone();
  }
}
