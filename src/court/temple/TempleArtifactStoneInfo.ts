import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import { hitsAny } from '../../engine/ui/onlyCloses';
import { nameItem } from '../../items/names';
import { QF_Window } from '../../ui/framework/QF_Window';
import { closeWithOpener } from '../../ui/widgets/bubble';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MAX_STONE_LEVEL } from '../artifactRules';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import type { TempleArtifactStoneInfoData } from './records';

/** Corner mark of a stone that is in an artifact. */
const INSERTED_MARK = 10;
/** Value used instead of a stone's uid: takes the present stone out of the site. */
const NO_STONE = 0;
const EDGE_PIXELS = 8;
const CARDS = ['com_stone_1', 'com_stone_2'] as const;

/** Pages of the controller `tipStatus`: what the player can do with the stone. */
enum Offer {
  MELT,
  SET,
  NOTHING,
  REPLACE,
}
/** Pages of the controller `c_compare`. */
enum Comparison {
  SAME_LEVEL,
  HIGHER,
  LOWER,
}

/**
 * Details of a god stone. Which of three forms the window has depends on the stones that the record names:
 * - `nextStoneUID`: the stone as it will be at its next level;
 * - `inlayStoneUID` and `bagStoneUID`: the stone in the artifact beside the loose one that can replace it;
 * - one of these two: this stone, with a button that melts it or sets it into `site`.
 */
export class TempleArtifactStoneInfo extends QF_Window<'Temple/com_stoneInfo'> {
  private record!: TempleArtifactStoneInfoData;

  constructor() {
    super('Temple/com_stoneInfo');
    CARDS.forEach((name) => {
      const card = this.view.getChild(name);
      card.getChild('btn_1').onClick(this, () => this.inlay(NO_STONE));
      card.getChild('btn_2').onClick(this, () => this.runOffer(card.getController('tipStatus').selectedIndex));
    });
  }

  /** Shows a stone, its next level, or the stone in an artifact beside the loose one that can replace it. */
  override onDisplay(record: TempleArtifactStoneInfoData): boolean {
    super.onDisplay(record);
    this.record = record;
    const { bagStoneUID: looseStone, inlayStoneUID: insertedStone, nextStoneUID: stoneToRaise } = record;
    const comparesTwo = !!insertedStone && !!looseStone && !stoneToRaise;
    this.view.setPage('c_type', comparesTwo);
    if (stoneToRaise) this.drawStone('com_stone_1', stoneToRaise, this.offer(), { asNextLevel: true });
    else if (comparesTwo) {
      this.drawStone('com_stone_1', insertedStone, Offer.MELT);
      this.drawStone('com_stone_2', looseStone, Offer.REPLACE);
    } else {
      const onlyStone = insertedStone || looseStone;
      this.drawStone('com_stone_1', onlyStone, this.offer());
    }
    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    return true;
  }

  /**
   * Removes the mask, a layer behind the window that blocks taps. So a tap outside can select another stone; it also
   * closes this window.
   */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.currRemoveMask();
    closeWithOpener(this);
    stage.on('down', this, (info: PointerInfo) => {
      if (!hitsAny(info, this.view.node)) this.closeInterface();
    });
  }

  override resize(): void {
    super.resize();
    this.view.x = SysGameConfig.NotchLeft + (this.view.width / 2 + EDGE_PIXELS) * this.view.scaleX;
  }

  /**
   * Draws a stone at its present or its next level. An arrow shows whether a loose stone has a higher or lower level than
   * the one that it can replace, and a button what the player can do with it (`offer`).
   */
  private drawStone(name: (typeof CARDS)[number], uid: number, offer: Offer, { asNextLevel = false } = {}): void {
    const stone = Artifacts.getItOnBody(uid);
    if (!stone) return;
    const level = asNextLevel ? Math.min(stone.stoneLv + 1, MAX_STONE_LEVEL) : stone.stoneLv;
    // Each level of a stone is an item of its own.
    const item = asNextLevel ? Artifacts.getItemData(stone.funid, level)! : stone.temItem;
    const isInserted = uid === this.record.inlayStoneUID;
    const isCompared = !isInserted && !asNextLevel;

    const card = this.view.getChild(name);
    ComSlot.setComSlot(card.getChild('com_icon'), `${ComSlot.ITEM}:${item.id}:0`, false)
      .setOnClick(false)
      .setAngleMark(isInserted ? INSERTED_MARK : 0);
    nameItem(card.getChild('text_name'), item);
    card.getChild('text_lv').text = String(level);
    card.getChild('text_desc').text = item.desc;
    card.setPage('c_compare', isCompared ? this.compareWithInserted(item.level) : Comparison.SAME_LEVEL);
    card.setPage('tipStatus', offer);
  }

  /** Compares the level of the loose stone with that of the stone in the site. */
  private compareWithInserted(level: number): Comparison {
    const insertedStone = Artifacts.getItOnBody(this.record.inlayStoneUID);
    if (!insertedStone || !this.record.bagStoneUID || level === insertedStone.stoneLv) return Comparison.SAME_LEVEL;
    return level > insertedStone.stoneLv ? Comparison.HIGHER : Comparison.LOWER;
  }

  /** What the player can do with the stone if the window shows only one. */
  private offer(): Offer {
    const { bagStoneUID: looseStone, inlayStoneUID: insertedStone, site } = this.record;
    if (insertedStone) return looseStone ? Offer.REPLACE : Offer.MELT;
    const canSet = looseStone && site;
    return canSet ? Offer.SET : Offer.NOTHING;
  }

  /** Handles a tap on the main button: opens the melting page, or sets the loose stone into the site. */
  private runOffer(offer: Offer): void {
    if (offer === Offer.MELT) {
      this.closeInterface();
      GameEventManager.event(GameEventType.RH_TEMPLEARTIFACT);
    } else if (offer !== Offer.NOTHING) this.inlay(this.record.bagStoneUID);
  }

  private inlay(stoneUid: number): void {
    Artifacts.sendWeaponInlay({ site: this.record.site, stoneUid });
    this.closeInterface();
  }
}
