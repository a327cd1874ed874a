import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { choiceText, claimPack, packState, sellPack } from './packs';
import { rowsOf } from './schedule';
import { onActivity } from './state';

// An activity that sells gift packs whose contents the player chooses

onActivity(PanelManageIdx.ACTIVITY_CHOOSE_GIFT, {
  show: (_context, run, deeds) => ({
    rows: Object.fromEntries([...rowsOf(run, 'GiftPay_1').values()].map((pack) => [pack.id, packState(deeds, pack)])),
    texts: choiceText(deeds),
  }),
  claim: (_context, run, deeds, id) => claimPack(deeds, rowsOf(run, 'GiftPay_1').get(String(id))),
  sell: (_context, run, deeds, product, [id, choices]) =>
    sellPack(deeds, rowsOf(run, 'GiftPay_1').get(id), product, choices),
});
