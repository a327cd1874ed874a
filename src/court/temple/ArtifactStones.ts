import { guideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { SITES } from '../artifactRules';
import { artifactRow } from '../artifactProps';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { type StoneRecord } from '../ownArtifacts';
import { ArtifactTab } from './records';
import type { TempleArtifactDetail } from './TempleArtifactDetail';
import { selectedSite } from '../godStones';
import { numberedName } from '../../core/numberedName';

const NO_STONE_TO_RAISE_TEXT = 301001;
/** Number of loose stones that the list shows at most until the player selects a site. */
const MOST_SHOWN = 200;

/** Pages of the controller `c_state` of a site. */
enum Site {
  /** The next site to be unlocked. Shows the level of the player that unlocks it. */
  NEXT,
  FILLED,
  LOCKED,
  EMPTY,
}

enum StoneList {
  STONES,
  NO_STONES,
}

/**
 * The stones of an artifact, a part of its window. An artifact has six sites (places for god stones), numbered from 1.
 * They are visible on all pages. Two pages also list loose stones, which are in no artifact:
 * - On the page for setting stones, a tap on a site (`onStoneDetail`) shows its stone and lists first what would
 *   improve it. A tap on a listed stone (`getDetails`) selects the best site for it. The window that then opens compares
 *   both stones, and sets the loose one.
 * - On the page for melting, a tap on a site chooses the stone to raise, and a tap on a listed stone adds it to the
 *   materials (`ArtifactMelting`).
 */
export class ArtifactStones {
  /**
   * Number of the selected site; 0 for none. A tap on a site changes `selected` at once. If the tap is refused, this
   * value restores the selection.
   */
  lastSelectIdx = 0;
  /** Uid of the loose stone that is compared with that of the selected site; 0 for none. */
  compareData = 0;
  /** The listed stones. */
  tempStoneAry: StoneRecord[] = [];
  /** Whether the list shows all stones, and not only the first `MOST_SHOWN`. */
  private showsAll = false;

  constructor(private readonly window: TempleArtifactDetail) {}

  bind(): void {
    const { view } = this.window;
    view.getChild('lst_stone').setRenderer(this, this.bagRender);
    view.getChild('btn_inlayAuto').onClick(this, () => Artifacts.sendOneKeyInlayReq(this.window.record.id));
    for (const site of SITES) this.button(site).onClick(this, () => this.onStoneDetail(site));
  }

  /** Draws the sites, their red dots and, on the pages where the player uses it, the list of loose stones. */
  draw({ choosesSite, hasList }: { choosesSite: boolean; hasList: boolean }): void {
    this.initXQ(choosesSite);
    if (hasList) this.initBag({ scrollsUp: true });
    this.RHRedPoint();
  }

  /** Redraws the list after new stones have arrived. The selected stone stays selected. */
  update(): void {
    const list = this.window.view.getChild('lst_stone');
    const selectedUid = this.tempStoneAry[list.selectedIndex]?.stoneUid;
    this.initBag();
    if (list.selectionMode === 'single')
      list.selectedIndex = this.tempStoneAry.findIndex(({ stoneUid }) => stoneUid === selectedUid);
    this.RHRedPoint();
  }

  // Sites of the artifact

  private button(site: number) {
    return this.window.view.getChild(numberedName('btn_item', site));
  }

  /** Number of the site that is marked as selected; 0 for none. */
  get selected(): number {
    return this.window.view.getController('btn_Select').selectedIndex;
  }

  set selected(site: number) {
    this.window.view.setPage('btn_Select', site);
  }

  private select(site: number): void {
    this.selected = this.lastSelectIdx = site;
  }

  /**
   * If the selected site is empty, selects the first one that has a stone: only such a stone can be raised by melting.
   */
  selectFilledSite(): void {
    const isSiteEmpty = !this.stoneAt(this.selected);
    if (isSiteEmpty) this.select(SITES.find((site) => this.stoneAt(site)) ?? 0);
  }

  /** Id of a site in the tables: 103 is the third site of artifact 100. */
  private idOf(site: number): number {
    return this.window.record.id + site;
  }

  stoneAt(site: number): StoneRecord | undefined {
    return site ? Artifacts.stoneAt(this.idOf(site)) : undefined;
  }

  /** Level of the player that unlocks a site. */
  private neededLevel(site: number): number | undefined {
    return artifactRow(this.idOf(site))?.needlv;
  }

  /** Sites are unlocked one after the other by the player's level. */
  private stateOf(site: number): Site {
    const isReached = (place: number) => CharData.lv >= (this.neededLevel(place) ?? Infinity);
    if (!isReached(site)) {
      const isNextToUnlock = site === 1 || isReached(site - 1);
      return isNextToUnlock ? Site.NEXT : Site.LOCKED;
    }
    const stoneUid = Artifacts.ArtifactData[this.idOf(site)];
    // The server has not unlocked the site yet.
    if (stoneUid === undefined) return Site.LOCKED;
    return stoneUid ? Site.FILLED : Site.EMPTY;
  }

  private isUnlocked(site: number): boolean {
    return [Site.EMPTY, Site.FILLED].includes(this.stateOf(site));
  }

  /** Whether the site accepts stones of this kind. */
  private fits(site: number, { funid: kind }: StoneRecord): boolean {
    return Artifacts.getThisStoneType(artifactRow(this.idOf(site))?.itype, kind);
  }

  /**
   * Draws the sites. With `choosesSite`, the page for setting stones selects the first empty site if none is selected.
   */
  private initXQ(choosesSite: boolean): void {
    for (const site of SITES) this.drawSite(site);
    if (this.window.tab !== ArtifactTab.STONES || !choosesSite) return;
    if (!this.selected) this.selected = SITES.find((site) => this.stateOf(site) === Site.EMPTY) ?? 0;
    this.lastSelectIdx = this.selected;
  }

  /** Shows the stone of a site, or from which level of the player on the site is unlocked. */
  private drawSite(site: number): void {
    const button = this.button(site);
    const state = this.stateOf(site);
    button.setPage('c_state', state);
    const item = this.stoneAt(site)?.temItem;
    if (item) {
      button.getChild('text_num').text = String(item.level);
      button.getChild('lod_godWeapon').url = ResConfig.getUItemIconUrl(item.id);
      button.getChild('text_name').text = item.name;
    }
    if (state === Site.NEXT)
      button.getChild('text_limite').text = TemplateReader.getLanguageById2(Text.FROM_LEVEL, this.neededLevel(site));
  }

  /**
   * Marks the sites whose stone can be replaced by a better one or raised by melting. The pages for setting and for
   * melting stones only mark what the player can do there.
   */
  private RHRedPoint(): void {
    // The red dots depend on the loose stones: update them first.
    Artifacts.getStoneMap();
    const { tab, record, view } = this.window;
    const isSettingPage = tab === ArtifactTab.STONES;
    const isMeltingPage = tab === ArtifactTab.MELT;
    for (const site of SITES) {
      const canReplace = !isMeltingPage && Artifacts.isCanChange(this.idOf(site));
      const canRaise = !isSettingPage && Artifacts.singeleLevelUp(this.idOf(site));
      this.button(site).getChild('red_dot').visible = canReplace || canRaise;
    }
    view.getChild('btn_inlayAuto').showRedPoint(isSettingPage && Artifacts.isShowRedPoint(record.id));
  }

  /** Handles a tap on a site: prepares its stone for melting, or shows its stone and the loose stones that fit. */
  private onStoneDetail(site: number): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO);
    // Forgets the loose stone that was compared with that of the last site.
    this.compareData = 0;

    const refusal = this.refusalText(site);
    if (refusal) {
      prompt(refusal);
      // The tap has already marked the site as selected: marks the previous one again.
      this.selected = this.lastSelectIdx;
      return;
    }

    this.select(site);
    if (this.window.tab === ArtifactTab.STORY) this.window.openStones();
    this.showsAll = true;
    this.window.melting.setMaterials([]);
    const isMelting = this.window.tab === ArtifactTab.MELT;
    if (isMelting) {
      this.window.melting.chooseTarget();
      this.RHRedPoint();
    }
    this.initBag({ scrollsUp: true });
    if (!isMelting) this.compareWithBest(site);

    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  /** Why the player cannot select a site: it is locked, or it has no stone that melting could raise. */
  private refusalText(site: number): TextId | undefined {
    if (!this.isUnlocked(site)) return Text.NOT_OPEN_YET;
    const isEmpty = this.stateOf(site) === Site.EMPTY;
    return isEmpty && this.window.tab === ArtifactTab.MELT ? NO_STONE_TO_RAISE_TEXT : undefined;
  }

  /** Shows the stone of a site beside the best loose stone of the same kind, if that has a higher level. */
  private compareWithBest(site: number): void {
    const stone = this.stoneAt(site);
    if (!stone) return;
    // 0 if there is none.
    const betterStoneUid = Artifacts.getMaxLv(stone.stoneLv, Artifacts.getFunidStone(stone.funid));
    this.compareData = betterStoneUid;
    if (betterStoneUid) this.getIDXbyUID(betterStoneUid);
    openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, {
      inlayStoneUID: stone.stoneUid,
      bagStoneUID: betterStoneUid,
      site: this.idOf(site),
    });
  }

  // List of the loose stones

  /** Limits the list to `MOST_SHOWN` stones until the player selects a site. */
  showLimited(): void {
    this.showsAll = false;
  }

  /** Lists the loose stones that fit the artifact, or those that can be melted into the stone to raise. */
  private initBag({ scrollsUp = false } = {}): void {
    const { row: artifact, tab, melting, view } = this.window;
    const isMelting = tab === ArtifactTab.MELT;
    const stones =
      isMelting && melting.target
        ? [...Artifacts.getFunidStone(melting.target.funid)]
        : Artifacts.getFunidArrStone(artifact.itype);
    this.show(this.sorted(stones));
    const list = view.getChild('lst_stone');
    list.selectionMode = isMelting ? 'multipleSingleClick' : 'single';
    list.clearSelection();
    if (scrollsUp && this.tempStoneAry.length) list.scrollToView(0);
  }

  /** Sorts by level. If a site is selected, stones that would improve it come first. */
  private sorted(stones: StoneRecord[]): StoneRecord[] {
    const { selected: site } = this;
    if (!site || this.window.tab === ArtifactTab.MELT) return stones.sort(Artifacts.sortStone);
    // `sortFunidStone` reads these values.
    Object.assign(selectedSite, {
      selectedTempleArtifact: this.window.record.id,
      selectedSelected: site,
      selectedFunid: artifactRow(this.idOf(site))?.itype ?? '',
      selectedStoneLv: this.stoneAt(site)?.stoneLv ?? 0,
    });
    return stones.sort(Artifacts.sortFunidStone);
  }

  /** Lists the given stones in their order. */
  show(stones: StoneRecord[]): void {
    const { view } = this.window;
    this.tempStoneAry = this.showsAll ? stones : stones.slice(0, MOST_SHOWN);
    view.setPage('stoneListStatus', stones.length ? StoneList.STONES : StoneList.NO_STONES);
    view.getChild('lst_stone').numItems = this.tempStoneAry.length;
  }

  /** Draws a listed stone: whether it is selected for melting, and whether it would improve the selected site. */
  private bagRender(index: number, slot: UiButton<'Common/Com_Slot_Default'>): void {
    const stone = this.tempStoneAry[index];
    const { tab, melting } = this.window;
    const isMelting = tab === ArtifactTab.MELT;
    ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${stone.temItem.id}:0`, false).setOnClick(false);
    slot.name = `stone_${stone.stoneUid}`;
    slot.touchable = !(isMelting && melting.isTop);
    slot.setPage('c_choose', isMelting && melting.meltStone.includes(stone.stoneUid));
    slot.showRedPoint(tab === ArtifactTab.STONES && this.isBetterForSelectedSite(stone));
    slot.offAll(this);
    slot.onSwitch(this, () => this.getDetails(stone));
  }

  /** Whether the stone fits the selected site, which may be empty, and has a higher level than the stone there. */
  private isBetterForSelectedSite(stone: StoneRecord): boolean {
    const { lastSelectIdx: site } = this;
    if (!site) return false;
    const hasServerUnlocked = Artifacts.ArtifactData[this.idOf(site)] !== undefined;
    return hasServerUnlocked && this.fits(site, stone) && stone.stoneLv > (this.stoneAt(site)?.stoneLv ?? 0);
  }

  /** Handles a tap on a listed stone: selects the stone for melting, or shows its details. */
  private getDetails(stone: StoneRecord): void {
    const { tab, melting } = this.window;
    if (tab === ArtifactTab.MELT && melting.target) {
      melting.toggleMaterial(stone);
      return;
    }

    const { stoneUid } = stone;
    const site = this.bestSiteFor(stone);
    if (!site) {
      openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, { bagStoneUID: stoneUid });
      return;
    }

    this.select(site);
    // The order of the list depends on the selected site, so the tapped stone may now be elsewhere in the list.
    this.initBag();
    this.getIDXbyUID(stoneUid);
    // Shows the stone beside the one that is set there.
    openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, {
      bagStoneUID: stoneUid,
      site: this.idOf(site),
      inlayStoneUID: this.stoneAt(site)?.stoneUid ?? 0,
    });
  }

  /**
   * The site for a loose stone; 0 if there is none. The selected site comes first if it is empty or if the stone can
   * replace the present one there, then any site where the stone can replace another one, then any that accepts it.
   */
  private bestSiteFor(stone: StoneRecord): number {
    const possibleSites = SITES.filter((site) => this.isUnlocked(site) && this.fits(site, stone));
    const isEmpty = (site: number) => !this.stoneAt(site);
    const canReplace = (site: number) => {
      const presentStone = this.stoneAt(site);
      return !!presentStone && (presentStone.funid === stone.funid || stone.stoneLv > presentStone.stoneLv);
    };
    const { selected } = this;
    if (possibleSites.includes(selected) && (isEmpty(selected) || canReplace(selected))) return selected;
    return possibleSites.find(canReplace) ?? possibleSites[0] ?? 0;
  }

  /** Scrolls the list to a stone and selects it. */
  private getIDXbyUID(uid: number): void {
    const index = this.tempStoneAry.findIndex(({ stoneUid }) => stoneUid === uid);
    const list = this.window.view.getChild('lst_stone');
    if (this.tempStoneAry.length) list.scrollToView(Math.max(index, 0));
    if (index >= 0) list.selectedIndex = index;
  }

  /** The stone to which the tutorial points: the first of kind 1 and level 1, or else the first of the list. */
  selectGodStone(): UiComponent | null {
    const list = this.window.view.getChild('lst_stone');
    if (!this.tempStoneAry.length) return null;
    const tutorialStone = this.tempStoneAry.findIndex(({ funid, stoneLv }) => funid === 1 && stoneLv === 1);
    const index = Math.max(0, tutorialStone);
    list.scrollToView(index);
    return list.getChildAt(list.itemIndexToChildIndex(index)) as UiComponent;
  }
}
