import { ManageBasis } from '../../../src/core/ManageBasis';
import { TemplateReader } from '../../../src/core/TemplateReader';
import { EquipData } from '../../../src/items/EquipData';
import { CharData } from '../../../src/player/CharData';
import { decode } from '../../../src/proto/Proto';
import type { PanelSamples } from '../panels';
import { bag } from './bag';

const PLACES = [1, 2, 3, 4, 5, 6, 7, 8];

/** The player's first set of equipment with all its pieces, some gems and a few levels. */
function suit(): void {
  bag();
  ManageBasis.CharData = CharData;
  const equips = Object.fromEntries(
    PLACES.map((place) => [
      place,
      Object.assign(decode('ProtoSmithy.Equipment', new Uint8Array()), {
        itemId: 430010 + place,
        equipUid: place,
        tab: 1,
      }),
    ]),
  );
  const worn = Object.assign(decode('ProtoSmithy.QuickEquip', new Uint8Array()), {
    suitId: 1,
    equips,
    partInfo: Object.fromEntries(PLACES.map((place) => [place, 3 + place])),
    stoneIds: { 1: 110103, 2: 110205, 4: 110401 },
    resonaceLevel: 2,
  });
  EquipData.inst.init({ quickEquip: [worn] });
  EquipData.inst.m_curSelectSuitId = 1;
}

const withSuit = (fields: Record<string, unknown>) => () => {
  suit();
  return fields;
};

export const panels: PanelSamples = {
  BAG_EQUIP_DETAIL: withSuit({
    itemID: 430012,
    uid: 2,
    isWear: 1,
    tab: 1,
    intensify: 5,
    randProp: [
      { prop: 'atk_600_0_0', isMax: true },
      { prop: 'crit_120_0_0', isMax: false },
    ],
  }),
  BAG_INTENSIFY: withSuit({ suitId: 1 }),
  BAG_RESONANCE_PROP: withSuit({ suitId: 1, oldlv: 2 }),
  BAG_RESONANCE_SUCCESS: withSuit({ suitId: 1, Rsonlv: 2 }),
  BAG_SET_STONE: withSuit({}),
  SMITHY_DLG: withSuit({}),
  SMITHY_FORGE_WND: withSuit({ PartID: 12 }),
  SMITHY_GETMATERIAL_WND: withSuit({ itemID: 500012, needNum: 5 }),
  SMITHY_MERGEGEM_WND: withSuit({}),
  SMITHY_MERGEMATERIAL_WND: withSuit({ itemID: 500012 }),
  SMITHY_RANDPROPERTY_WND: withSuit({ itemId: 450012 }),
  SMITHY_SUITPROPERTY_WND: () => {
    suit();
    return { suitInfo: TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, 1) };
  },
};
