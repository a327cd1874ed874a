import { guideDone } from '../../core/guide';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MAX_STONE_LEVEL } from '../artifactRules';
import { type StoneRecord } from '../ownArtifacts';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { ArtifactTab } from './records';
import type { TempleArtifactDetail } from './TempleArtifactDetail';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import type { UiOf } from '../../engine/ui/UiComponent';

const CHOOSE_FIRST_TEXT = 301003;
const CHOOSE_STONES_TEXT = 703097;
const HIGHEST_TEXT = 703098;
const ENOUGH_TEXT = 703099;
const OTHER_KIND_TEXT = 703100;
const ASK_FOR_LEVEL_TEXT = 703072;
const ASK_TEXT = 703101;
/** Width in pixels of the bar's border on each side. */
const BAR_BORDER = 2;

/** Pages of the controller `is_show` of a slot. */
enum Slot {
  STONE,
  EMPTY,
}

const levelRow = (level: number) =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_STONELv, Math.min(level, MAX_STONE_LEVEL))!;
/** Experience that a stone gives when it is melted. */
const experienceOf = ({ stoneExp, stoneLv }: StoneRecord) => stoneExp + levelRow(stoneLv).exp1;

/**
 * The melting page of an artifact. Loose stones, the materials (`meltStone`), are melted into a stone that is set into
 * the artifact, the target, to raise its level.
 *
 * When the page opens or the player taps a site (a place for a stone), `chooseTarget` shows the stone there. The player
 * then chooses materials one by one (`toggleMaterial`) or lets the game choose them (`getSelectStone`). The button
 * "combine" sends them (`MeltStone`). After the reply, `chooseTarget` runs again, and then `restoreMaterials`.
 */
export class ArtifactMelting {
  /** The stone to raise; undefined if the selected site is empty. Only `chooseTarget` sets it. */
  target: StoneRecord | undefined;
  /** Uids of the materials. */
  meltStone: number[] = [];

  constructor(private readonly window: TempleArtifactDetail) {}

  bind(): void {
    const { view } = this.window;
    view.getChild('btn_getStone').onClick(this, this.selectTips);
    view.getChild('btn_combine').onClick(this, this.MeltStone);
    view.getChild('com_itemLeft').onClick(this, () => this.OpenDetails('bagStoneUID'));
    view.getChild('com_itemRight').onClick(this, () => this.OpenDetails('nextStoneUID'));
  }

  get isTop(): boolean {
    return (this.target?.stoneLv ?? 0) >= MAX_STONE_LEVEL;
  }

  private get neededExperience(): number {
    return this.target ? levelRow(this.target.stoneLv + 1).exp : 0;
  }

  /** Experience that the target would have after melting the materials. */
  private get meltAllExp(): number {
    const materials = this.meltStone.flatMap((uid) => Artifacts.getItOnBody(uid) ?? []);
    return materials.reduce((sum, stone) => sum + experienceOf(stone), this.target?.stoneExp ?? 0);
  }

  /** Takes the stone in the selected site as the target, and shows it at its present and its next level. */
  chooseTarget(): void {
    const { stones: sites, view } = this.window;
    this.target = sites.stoneAt(sites.selected);
    this.setMaterials([]);
    const currentStone = view.getChild('com_itemLeft');
    const nextStone = view.getChild('com_itemRight');
    for (const slot of [currentStone, nextStone]) slot.setPage('is_show', this.target ? Slot.STONE : Slot.EMPTY);
    view.setPage('c_status', this.isTop);
    this.updateAutomaticButton();
    if (!this.target) return;
    const { funid: kind, stoneLv: level } = this.target;
    this.drawStone(currentStone, kind, level);
    this.drawStone(nextStone, kind, level + 1);
  }

  private drawStone(slot: UiOf<'Temple/stone_slot'>, kind: number, level: number): void {
    const item = Artifacts.getItemData(kind, level)!;
    ComSlot.setComSlot(slot.getChild('com_slot'), `${ComSlot.ITEM}:${item.id}:0`, false).setOnClick(false);
  }

  /** Replaces all materials. The window passes an empty list when the player opens a page or taps a site. */
  setMaterials(stones: readonly StoneRecord[]): void {
    this.meltStone = stones.map(({ stoneUid }) => stoneUid);
    this.showMeltExp();
  }

  /** Enables the button for the automatic choice if there are stones that it would choose. */
  updateAutomaticButton(): void {
    this.window.view.getChild('btn_getStone').enabled =
      !!this.target && !this.isTop && this.automaticChoice().length > 0;
  }

  /** Shows the experience of the target, and as a preview how much it would have after melting. */
  private showMeltExp(): void {
    const bar = this.window.view.getChild('bar_stone');
    const preview = bar.getChild('preview');
    const title = bar.getChild('title');
    if (this.isTop) {
      bar.max = 1;
      bar.value = 1;
      preview.width = 0;
      title.text = 'MAX';
      return;
    }
    const { neededExperience, meltAllExp: experienceAfterMelting } = this;
    const fullWidth = bar.width - 2 * BAR_BORDER;
    bar.max = neededExperience || 1;
    bar.value = this.target?.stoneExp ?? 0;
    preview.width = neededExperience ? Math.min(experienceAfterMelting / neededExperience, 1) * fullWidth : 0;
    title.text = `${experienceAfterMelting}/${neededExperience}`;
  }

  /**
   * Adds a loose stone to the materials, or removes it. Materials must have the same kind as the target, and the player
   * cannot add more than its next level needs.
   */
  toggleMaterial(stone: StoneRecord): void {
    const index = this.meltStone.indexOf(stone.stoneUid);
    const isMaterial = index >= 0;
    const isEnough = this.meltAllExp >= this.neededExperience;
    if (this.isTop) prompt(HIGHEST_TEXT);
    else if (isMaterial) this.meltStone.splice(index, 1);
    else if (isEnough) prompt(ENOUGH_TEXT);
    else if (stone.funid !== this.target!.funid) prompt(OTHER_KIND_TEXT);
    else this.meltStone.push(stone.stoneUid);
    this.window.view.getChild('lst_stone').refreshVirtualList();
    this.showMeltExp();
  }

  /** Asks before materials are chosen automatically, unless the player has switched this question off. */
  private selectTips(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.TEMPLE_ARTIFACT,
      content: this.target
        ? TemplateReader.getLanguageById2(ASK_FOR_LEVEL_TEXT, this.target.stoneLv)
        : TemplateReader.getLanguageById(ASK_TEXT),
      okHandler: Callback.of(this, this.getSelectStone),
    });
    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  /** Loose stones of the same kind as the target, the lowest level first. */
  private get meltableStones(): StoneRecord[] {
    return this.target ? [...Artifacts.getFunidStone(this.target.funid)].sort((a, b) => a.stoneLv - b.stoneLv) : [];
  }

  /**
   * The materials that the game chooses: lowest level first, without experience of their own, not above the level of
   * the target, and no more than needed.
   */
  private automaticChoice(): StoneRecord[] {
    const { target, neededExperience } = this;
    if (!target) return [];
    const chosen: StoneRecord[] = [];
    let experience = target.stoneExp;
    for (const stone of this.meltableStones) {
      if (experience >= neededExperience) break;
      const isValuable = stone.stoneExp > 0 || stone.stoneLv > target.stoneLv;
      if (isValuable) continue;
      chosen.push(stone);
      experience += experienceOf(stone);
    }
    return chosen;
  }

  /** Chooses the materials automatically, after the player has agreed. */
  private getSelectStone(): void {
    this.setMaterials(this.automaticChoice());
    const { view, stones: stoneList } = this.window;
    // Sorted so that the materials are at the top of the list.
    stoneList.show(this.meltableStones);
    if (stoneList.tempStoneAry.length) view.getChild('lst_stone').scrollToView(0);
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  /** Sends the request that melts the materials into the target. */
  private MeltStone(): void {
    if (!this.target) prompt(CHOOSE_FIRST_TEXT);
    else if (!this.meltStone.length) prompt(CHOOSE_STONES_TEXT);
    else Artifacts.sendWeaponSwallow({ masterStone: this.target.stoneUid, deputyStone: this.meltStone });
  }

  /**
   * After an update, chooses the previous materials again, except those that no longer exist. Does nothing if the
   * target is now another stone.
   */
  restoreMaterials(previousTarget: StoneRecord | undefined, previousMaterials: readonly number[]): void {
    const { tab, stones: stoneList } = this.window;
    const canMelt = tab === ArtifactTab.MELT && !!this.target && !this.isTop;
    const isSameTarget = this.target?.stoneUid === previousTarget?.stoneUid;
    if (!canMelt || !isSameTarget) return;
    this.setMaterials(stoneList.tempStoneAry.filter(({ stoneUid }) => previousMaterials.includes(stoneUid)));
    this.window.view.getChild('lst_stone').refreshVirtualList();
  }

  /** Opens the details of the target: at its present level (`bagStoneUID`) or its next one (`nextStoneUID`). */
  private OpenDetails(field: 'bagStoneUID' | 'nextStoneUID'): void {
    if (this.target) openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, { [field]: this.target.stoneUid });
  }
}
