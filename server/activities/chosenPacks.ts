/*
 * Binds the activity's panel to the shared functions of `packs`: showing, claiming and selling all
 * take their packs from the run's `GiftPay_1` rows and work on the player's progress in that run.
 */
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { choiceText, claimPack, packState, sellPack } from './packs';
import { rowsOf } from './schedule';
import { onActivity } from './state';

// An activity that sells gift packs whose contents the player chooses

onActivity(PanelManageIdx.ACTIVITY_CHOOSE_GIFT, {
  show: (_context, run, progress) => ({
    rows: Object.fromEntries(
      [...rowsOf(run, 'GiftPay_1').values()].map((pack) => [pack.id, packState(progress, pack)]),
    ),
    texts: choiceText(progress),
  }),
  // The rows are keyed by text, hence `String(id)`; an id without a row reaches `claimPack` as
  // undefined.
  claim: (_context, run, progress, id) => claimPack(progress, rowsOf(run, 'GiftPay_1').get(String(id))),
  sell: (_context, run, progress, product, [id, choices]) =>
    sellPack(progress, rowsOf(run, 'GiftPay_1').get(id), product, choices),
});
