import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiTreeNode } from '../../engine/ui/UiTreeNode';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { AuctionData } from './AuctionData';
import { type AuctionRow, groupOf, isKind } from './auctionGroups';
import { AuctionDefault } from './AuctionDefault';
import { AuctionLogic } from './AuctionLogic';
import { AuctionMain } from './AuctionMain';
import type { AuctionParam } from './auctionRecords';

const HELP_TEXT = 9900139;
const KIND_BUTTON = 'ui://Auction/tab_kind';

/**
 * Requests the items that the player has won, and the state of the auction. `opensWindow` opens the window after that.
 */
function requestAuction({ opensWindow }: { opensWindow: boolean }): void {
  AuctionLogic.sendSuccessAuctionItem();
  AuctionLogic.sendRemoveAmbush({ opensWindow });
}

/**
 * The auction house. At the left is a tree with the groups of goods and the kinds in each group. At the right are the
 * listings (auctioned items) of the selected kind, or the overview of the selected group. Only the group that is
 * auctioned now has kinds to select.
 *
 * `UpData` rebuilds the tree when the window opens and when an auction begins or ends, and selects an entry as if the
 * player had tapped it. Each selection calls `openNode`. For a group with kinds, `openNode` selects the first kind, which
 * calls it again. For any other entry, it shows the page.
 */
export class Auction extends QF_Dialog<'Auction/Auction'> {
  private readonly listings = new AuctionMain();
  private readonly overview = new AuctionDefault();
  private shownPage: AuctionMain | AuctionDefault | null = null;
  /** Table row of the selected group or kind; null until the window has selected one. */
  private shownEntry: AuctionRow | null = null;
  /** Id of the group that is auctioned now or was auctioned last. */
  private lastAuctionedGroup = 0;

  constructor() {
    super('Auction/Auction');
    const tree = this.view.getChild('lst_tab');
    tree.treeNodeRender = this.drawNode;
    tree.on('clicknode', this, this.openNode);
    for (const page of [this.listings, this.overview]) {
      page.visible = false;
      this.view.addChild(page);
    }
    this.resize();
  }

  /**
   * The window opens only with `IsRecv`. Otherwise it only requests the state of the auction, and is opened again with
   * `IsRecv` when the state has arrived.
   */
  override onDisplay(record: AuctionParam | null = null): boolean {
    const hasState = !!record?.IsRecv;
    if (!hasState) {
      requestAuction({ opensWindow: true });
      return false;
    }
    super.onDisplay(record);
    GameEventManager.onMsg(Proto.API.ProtoAuction_AuctionGetAuctionInfoReq, this, this.UpData);
    this.shownEntry = null;
    this.UpData();
    AuctionLogic.sendEnterAuction();
    return true;
  }

  /** Rebuilds the tree, and selects an entry. */
  private UpData(): void {
    const { TreeNode, auctionType: auctionedGroup } = AuctionData.inst;
    const tree = this.view.getChild('lst_tab');
    tree.rootNode.removeChildren();
    for (const [group, kinds] of TreeNode) {
      const canOpen = group.id === auctionedGroup;
      const groupNode = tree.rootNode.addChild(new UiTreeNode(canOpen));
      groupNode.data = group;
      if (!canOpen) continue;
      for (const kind of kinds) {
        const isFolder = false;
        groupNode.addChild(new UiTreeNode(isFolder, KIND_BUTTON)).data = kind;
      }
    }
    const group = this.groupToSelect(tree.rootNode.children);
    this.lastAuctionedGroup = auctionedGroup || this.lastAuctionedGroup;
    // If the kind that was selected before still exists, it stays selected.
    const selectedKind = group?.children.find(({ data }) => data === this.shownEntry);
    const node = selectedKind ?? group;
    if (node) tree.selectNode(node);
  }

  /**
   * The group to select in the rebuilt tree: normally the one that the player was looking at. If he was at the auction, or
   * has just opened the window, he is taken to the group that is auctioned now.
   */
  private groupToSelect(groups: readonly UiTreeNode[]): UiTreeNode | undefined {
    const { shownEntry } = this;
    const auctionedGroup = groups.find(({ data }) => Number(data.id) === AuctionData.inst.auctionType);
    const shownGroup = shownEntry && groups.find(({ data }) => groupOf(data.id) === groupOf(shownEntry.id));
    const wasAtAuction = !shownEntry || groupOf(shownEntry.id) === groupOf(this.lastAuctionedGroup);
    const wantedGroup = wasAtAuction ? auctionedGroup : shownGroup;
    return wantedGroup ?? shownGroup ?? auctionedGroup ?? groups[0];
  }

  private drawNode = (node: UiTreeNode, cell: UiComponent): void => {
    const title = cell.findChild('title');
    if (title) title.text = node.data.title;
    const isGroup = node.level === 0;
    if (isGroup) cell.setPage('c_selected', !!this.shownEntry && groupOf(node.data.id) === groupOf(this.shownEntry.id));
  };

  /** Called when an entry of the tree is selected, by the player or by `selectNode`. */
  private openNode(node: UiTreeNode): void {
    const tree = this.view.getChild('lst_tab');
    const isGroup = node.parent === tree.rootNode;
    if (isGroup) {
      for (const group of tree.rootNode.children) group.expanded = group === node && group.children.length > 0;
      tree.refresh();
    }
    const [firstKind] = node.children;
    // Calls this function again for the kind.
    if (firstKind) tree.selectNode(firstKind);
    else this.showPage(node.data as AuctionRow);
  }

  /** Shows the listings of a kind, or the overview of a group. */
  private showPage(entry: AuctionRow): void {
    this.shownPage?.onHide();
    // Ended listings are listed last. Those that end while the kind stays selected keep their place, so that taps hit
    // the right row.
    const isNewSelection = entry !== this.shownEntry;
    if (isNewSelection) this.listings.endedListings = AuctionData.inst.endedListings;
    this.shownEntry = entry;
    this.shownPage = isKind(entry) ? this.listings : this.overview;
    for (const page of [this.listings, this.overview]) page.visible = page === this.shownPage;
    // `onDisplay` shows the group or kind that is in `AuctionTm`.
    this.shownPage.AuctionTm = entry;
    this.shownPage.onDisplay();
    // Marks the selected group.
    this.view.getChild('lst_tab').refresh();
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Fits both pages to their place in the window. */
  override resize(): void {
    super.resize();
    const place = this.view?.getChild('load_main');
    // The constructor of the base class calls `resize` before the pages exist.
    if (!place || !this.overview) return;
    for (const page of [this.listings, this.overview]) {
      page.setXY(place.x, place.y);
      page.view.setSize(place.width, place.height);
    }
  }

  override socketReconnect(): void {
    requestAuction({ opensWindow: false });
  }

  override onHide(): void {
    super.onHide();
    AuctionLogic.sendExistAuction();
    this.shownPage?.onHide();
  }
}
