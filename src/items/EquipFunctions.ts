/*
 * Makes functions and state of several modules reachable as members of one object, and has no
 * logic of its own. Fields take their reference once, when an instance is created or, if static,
 * when the class is defined; getters look it up at each access. The state stays in the modules, so
 * all instances share it, and `EquipData` fills and clears it there.
 */
import * as equipDots from './equipDots';
import * as equipTexts from './equipTexts';
import * as gemDots from './gemDots';
import * as lordSuits from './lordSuits';
import * as randomRolls from './randomRolls';
import * as attributeTotals from './attributeTotals';
import * as levelSums from './levelSums';
import * as suitSums from './suitSums';

/**
 * The functions that read the player's equipment. They are in separate files by subject: `lordSuits` (what a suit
 * contains), `suitSums` and `levelSums` (what it gives), `equipTexts`, `randomRolls`, `equipDots` and `gemDots` (red
 * dots). This class collects them, so that the whole game finds them at `EquipData`.
 */
export class EquipFunctions {
  get suitIds(): number[] {
    return lordSuits.suitIds();
  }

  /**
   * Must be a getter: `initData` and `clearData` assign a new object to `bySuit`, and a field
   * would keep pointing to the old one.
   */
  get mapIgnoreEquip(): Record<number, Record<number, number[]>> {
    return equipDots.seenPieces.bySuit;
  }

  get mapNeed(): Record<number, number> {
    return gemDots.examined.gems;
  }

  /**
   * A field is enough here, because `init` and `clearData` change this same map in place.
   * `readonly` protects only the reference: whoever changes the map changes the suits for all.
   */
  readonly m_suitEquipMap = lordSuits.suits;
  readonly isOpenBySuitId = lordSuits.isOpenBySuitId;
  readonly wornPieces = lordSuits.wornPieces;
  readonly getCurSuitEquip = lordSuits.getCurSuitEquip;
  readonly getCurSuitIntensify = lordSuits.getCurSuitIntensify;
  readonly getCurSuitResonance = lordSuits.getCurSuitResonance;
  readonly getCurSuitStone = lordSuits.getCurSuitStone;
  readonly setIntensify = lordSuits.setIntensify;
  readonly getIntensifyId = lordSuits.getIntensifyId;
  readonly getNotWearEquipNumByFunid = lordSuits.getNotWearEquipNumByFunid;
  readonly getResonanceProp = lordSuits.getResonanceProp;
  readonly isGemOpen = lordSuits.isGemOpen;
  readonly getSetEquipParam = lordSuits.getSetEquipParam;

  /**
   * Read once per instance, so it stays current only as long as `suitSums` changes this object in
   * place and does not assign another to `bySuit`.
   */
  readonly m_mapSuitProps = suitSums.suitTotals.bySuit;
  readonly m_mapAllActSuitProps = suitSums.bestBonuses;
  readonly updatePropsBySuitId = suitSums.updatePropsBySuitId;
  readonly getSuitPropsBySuitId = suitSums.getSuitPropsBySuitId;
  readonly updateAllActSuitProp = suitSums.updateAllActSuitProp;
  /**
   * Takes suit, set, quality and number of pieces. If two suits have equal bonuses, it is true
   * only for the first of them.
   */
  readonly getCurSuitPropIsAct = suitSums.getCurSuitPropIsAct;
  readonly getIntensifyPropforSuit = levelSums.getIntensifyPropforSuit;
  readonly getResonancePropforSuit = levelSums.getResonancePropforSuit;
  readonly getPropforProp = suitSums.getPropforProp;
  readonly getPropforSuit = suitSums.getPropforSuit;
  readonly getMissingPropforSuit = suitSums.getMissingPropforSuit;
  readonly getEquipProp = suitSums.getEquipProp;
  readonly updateProp = attributeTotals.updateProp;

  /**
   * Static members are read while this module loads, so `equipTexts` must be ready by then. An
   * import from there back to this class could break that order.
   */
  static readonly SuitProp = equipTexts.setTexts;
  static readonly StringParAttributes = equipTexts.StringParAttributes;
  static readonly StringToAttributes = equipTexts.StringToAttributes;
  static readonly parseProp = equipTexts.parseProp;
  static readonly parseEquipProp = equipTexts.parseEquipProp;
  static readonly parseSuitProp = equipTexts.parseSuitProp;
  static readonly sortProp = equipTexts.sortProp;

  readonly getPropMaxAndMin = randomRolls.getPropMaxAndMin;
  readonly parseRandeProp = randomRolls.parseRandeProp;
  readonly getRandPropColor = randomRolls.getRandPropColor;
  readonly rendMaxProp = randomRolls.rendMaxProp;

  readonly getRedByRedType = equipDots.partHasDot;
  readonly getRedTabBySuitId = equipDots.suitHasDot;
  /**
   * Asks about one place, not a whole suit: `getRedSuit(1, 2)` means place 2 of suit 1.
   */
  readonly getRedSuit = equipDots.placeHasDot;
  readonly isCanSetEquip = equipDots.hasUnseenBetterPiece;
  readonly setRedPIgnored = equipDots.markBetterPiecesSeen;
  readonly checkCanUse = equipDots.usableItemHasDot;
  readonly checkCanMerge = equipDots.canMergeItem;
  readonly haveCanUse = equipDots.anyUsableItemHasDot;
  readonly haveCanMerge = equipDots.canMergeAnyItem;
  /**
   * A dot seen today stays off, unless the third argument is `true`.
   */
  readonly isIntensityRedp = equipDots.levelHasDot;
  readonly haveCanIntensify = equipDots.anyLevelHasDot;

  readonly getRedStongBySuit = gemDots.anyGemHasDot;
  readonly getRedStone = gemDots.gemHasDot;
  readonly isCanMergeStone = gemDots.isCanMergeStone;
  readonly isCanChangeStone = gemDots.isCanChangeStone;
  readonly isStoneAutoUpEnough = gemDots.isStoneAutoUpEnough;
  readonly isEnoughMoney = gemDots.isEnoughMoney;
}
