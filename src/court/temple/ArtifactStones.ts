import { guideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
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

const EMPTY_SITE_TEXT = 301001;
const MOST_SHOWN = 200;

enum Site {
  NEXT,
  FILLED,
  LOCKED,
  EMPTY,
}

/** Shows the sites (places for god stones) of an artifact, and a list of the loose stones that fit into them. */
export class ArtifactStones {
  /** Number of the site that was selected last; 0 for none. */
  lastSelectIdx = 0;
  /** Uid of the stone that the list scrolls to. */
  compareData = 0;
  tempStoneAry: StoneRecord[] = [];
  /** Whether the list shows all stones. Until the player selects a site, it shows at most `MOST_SHOWN`. */
  private showsAll = false;

  constructor(private readonly window: TempleArtifactDetail) {}

  bind(): void {
    const { view } = this.window;
    view.getChild('lst_stone').setRenderer(this, this.bagRender);
    view.getChild('btn_inlayAuto').onClick(this, () => Artifacts.sendOneKeyInlayReq(this.window.record.id));
    for (const site of SITES) this.button(site).onClick(this, () => this.onStoneDetail(site));
  }

  private button(site: number) {
    return this.window.view.getChild(`btn_item${site}` as 'btn_item1');
  }

  get selected(): number {
    return this.window.view.getController('btn_Select').selectedIndex;
  }

  set selected(site: number) {
    this.window.view.setPage('btn_Select', site);
  }

  stoneAt(site: number): StoneRecord | undefined {
    return site ? Artifacts.stoneAt(this.window.record.id + site) : undefined;
  }

  private stateOf(site: number): Site {
    const id = this.window.record.id + site;
    const stone = Artifacts.ArtifactData[id];
    const isReached = (one: number) => CharData.lv >= (artifactRow(one)?.needlv ?? Infinity);
    if (!isReached(id)) return site === 1 || isReached(id - 1) ? Site.NEXT : Site.LOCKED;
    return stone === undefined ? Site.LOCKED : stone ? Site.FILLED : Site.EMPTY;
  }

  initXQ(chooses: boolean): void {
    for (const site of SITES) {
      const button = this.button(site);
      const state = this.stateOf(site);
      button.setPage('c_state', state);
      const stone = this.stoneAt(site);
      if (stone) {
        button.getChild('text_num').text = String(stone.temItem.level);
        button.getChild('lod_godWeapon').url = ResConfig.getUItemIconUrl(stone.temItem.id);
        button.getChild('text_name').text = stone.temItem.name;
      }
      if (state === Site.NEXT)
        button.getChild('text_limite').text = TemplateReader.getLanguageById2(
          Text.FROM_LEVEL,
          artifactRow(this.window.record.id + site)?.needlv,
        );
    }
    if (this.window.tab !== ArtifactTab.STONES || !chooses) return;
    if (!this.selected) this.selected = SITES.find((site) => this.stateOf(site) === Site.EMPTY) ?? 0;
    this.lastSelectIdx = this.selected;
  }

  RHRedPoint(): void {
    Artifacts.getStoneMap();
    const { tab, record, view } = this.window;
    for (const site of SITES) {
      const id = record.id + site;
      const dot =
        (tab !== ArtifactTab.MELT && Artifacts.isCanChange(id)) ||
        (tab !== ArtifactTab.STONES && Artifacts.singeleLevelUp(id));
      this.button(site).getChild('red_dot').visible = dot;
    }
    view.getChild('btn_inlayAuto').showRedPoint(tab === ArtifactTab.STONES && Artifacts.isShowRedPoint(record.id));
  }

  // List of the stones to choose from

  showLimited(): void {
    this.showsAll = false;
  }

  initBag(scrollsUp = false): void {
    const { row, tab, melting, view } = this.window;
    const target = tab === ArtifactTab.MELT ? melting.target : undefined;
    const stones = target ? [...Artifacts.getFunidStone(target.funid)] : Artifacts.getFunidArrStone(row.itype);
    this.show(this.sorted(stones));
    const list = view.getChild('lst_stone');
    list.selectionMode = tab === ArtifactTab.MELT ? 'multipleSingleClick' : 'single';
    list.clearSelection();
    if (scrollsUp && this.tempStoneAry.length) list.scrollToView(0);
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

  private sorted(stones: StoneRecord[]): StoneRecord[] {
    const { tab, record } = this.window;
    if (!this.selected || tab === ArtifactTab.MELT) return stones.sort(Artifacts.sortStone);
    Artifacts.selectedFunid = artifactRow(record.id + this.selected)?.itype ?? '';
    Artifacts.selectedStoneLv = this.stoneAt(this.selected)?.stoneLv ?? 0;
    Artifacts.selectedSelected = this.selected;
    Artifacts.selectedTempleArtifact = record.id;
    return stones.sort(Artifacts.sortFunidStone);
  }

  show(stones: StoneRecord[]): void {
    this.tempStoneAry = this.showsAll ? stones : stones.slice(0, MOST_SHOWN);
    this.window.view.setPage('stoneListStatus', stones.length ? 0 : 1);
    this.window.view.getChild('lst_stone').numItems = this.tempStoneAry.length;
  }

  private bagRender(index: number, slot: UiButton<'Common/Com_Slot_Default'>): void {
    const stone = this.tempStoneAry[index];
    const { tab, melting, record } = this.window;
    ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${stone.temItem.id}:0`, false).setOnClick(false);
    slot.name = `stone_${stone.stoneUid}`;
    slot.touchable = !(tab === ArtifactTab.MELT && melting.isTop);
    slot.setPage('c_choose', tab === ArtifactTab.MELT && melting.meltStone.includes(stone.stoneUid));
    const site = record.id + this.lastSelectIdx;
    slot.showRedPoint(
      tab === ArtifactTab.STONES &&
        this.lastSelectIdx > 0 &&
        Artifacts.ArtifactData[site] !== undefined &&
        this.fits(site, stone) &&
        stone.stoneLv > (Artifacts.stoneAt(site)?.stoneLv ?? 0),
    );
    slot.offAll(this);
    slot.onSwitch(this, () => this.getDetails(stone));
  }

  private fits(site: number, { funid }: StoneRecord): boolean {
    return Artifacts.getThisStoneType(artifactRow(site)?.itype, funid, this.window.record.id, site % 100);
  }

  private wouldImprove(site: number, stone: StoneRecord): boolean {
    const set = Artifacts.stoneAt(site);
    return !!set && (set.funid === stone.funid || stone.stoneLv > set.stoneLv) && this.fits(site, stone);
  }

  /** Handles a tap on a stone in the list: finds the site that it fits best and shows both stones for comparison. */
  private getDetails(stone: StoneRecord): void {
    if (this.window.tab === ArtifactTab.MELT && this.window.melting.target) {
      this.window.melting.toggle(stone);
      return;
    }
    const { id } = this.window.record;
    const isOpen = (site: number) => [Site.EMPTY, Site.FILLED].includes(this.stateOf(site));
    const isSuitable = (site: number) => isOpen(site) && this.fits(id + site, stone);
    const chosenSite = this.selected && isOpen(this.selected) ? this.selected : 0;
    const site =
      (chosenSite && !this.stoneAt(chosenSite) && isSuitable(chosenSite) ? chosenSite : 0) ||
      (chosenSite && this.wouldImprove(id + chosenSite, stone) ? chosenSite : 0) ||
      SITES.find((one) => isOpen(one) && this.wouldImprove(id + one, stone)) ||
      SITES.find(isSuitable) ||
      0;
    const fields: Record<string, number> = { bagStoneUID: stone.stoneUid };
    if (site) {
      this.selected = this.lastSelectIdx = site;
      this.initBag();
      this.getIDXbyUID(stone.stoneUid);
      Object.assign(fields, { site: id + site, inlayStoneUID: this.stoneAt(site)?.stoneUid ?? 0 });
    }
    openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, fields);
  }

  getIDXbyUID(uid: number): void {
    const index = this.tempStoneAry.findIndex(({ stoneUid }) => stoneUid === uid);
    const list = this.window.view.getChild('lst_stone');
    if (this.tempStoneAry.length) list.scrollToView(Math.max(index, 0));
    if (index >= 0) list.selectedIndex = index;
  }

  private onStoneDetail(site: number): void {
    const { window } = this;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO);
    this.compareData = 0;
    const state = this.stateOf(site);
    if (state === Site.NEXT || state === Site.LOCKED) {
      prompt(Text.NOT_OPEN_YET);
      this.selected = this.lastSelectIdx;
      return;
    }
    if (state === Site.EMPTY && window.tab === ArtifactTab.MELT) {
      prompt(EMPTY_SITE_TEXT);
      this.selected = this.lastSelectIdx;
      return;
    }
    this.selected = this.lastSelectIdx = site;
    this.showsAll = true;
    window.melting.clear();
    if (window.tab === ArtifactTab.MELT) {
      window.melting.build(false);
      this.RHRedPoint();
      this.initBag(true);
    } else {
      this.initBag(true);
      const stone = this.stoneAt(site);
      if (stone) {
        this.compareData = Artifacts.getMaxLv(stone.stoneLv, Artifacts.getFunidStone(stone.funid));
        if (this.compareData) this.getIDXbyUID(this.compareData);
        openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, {
          inlayStoneUID: stone.stoneUid,
          bagStoneUID: this.compareData,
          site: window.record.id + site,
        });
      }
    }
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  selectGodStone(): UiComponent | null {
    const list = this.window.view.getChild('lst_stone');
    if (!this.tempStoneAry.length) return null;
    const index = Math.max(
      0,
      this.tempStoneAry.findIndex(({ funid, stoneLv }) => funid === 1 && stoneLv === 1),
    );
    list.scrollToView(index);
    return list.getChildAt(list.itemIndexToChildIndex(index)) as UiComponent;
  }
}
