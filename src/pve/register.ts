import { BattleType } from '../core/BattleType';
import { addHooks, provide } from '../core/features';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { PanelManageLayer } from '../core/PanelManageLayer';
import { VipLogic } from '../shop/VipLogic';
import { addPanels } from '../ui/framework/addPanels';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';
import { InstanceDWLogic } from './InstanceDWLogic';
import { InstanceJDZYLogic } from './InstanceJDZYLogic';
import { InstanceXBLogic } from './InstanceXBLogic';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';

const classes = provide({ InstanceDWLogic, InstanceJDZYLogic, InstanceXBLogic, InstanceYXSLLogic });

addPanels(() => import('./InstanceXBShop'), {
  name: PanelManageIdx.INSTANCE_XB_SHOP,
  _class: 'InstanceXBShop',
  resName: ['FuBen', 'Common'],
  parentID: PanelManageLayer.POPUPLAYER,
});

addHooks({ InstanceBZLLLogic, InstanceDFDJLogic, InstanceYXYZLogic });

// What the server counts as uses of these modes is their own number.
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_YXYZ, ({ count }) => (InstanceYXYZLogic.data.resetCount = count));
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_DFDJ, ({ count }) => (InstanceDFDJLogic.refreshTimes = count));
VipLogic.onPurchase.set(
  BattleType.COMBAT_TYPE_FB_BZLL,
  ({ count }) => (InstanceBZLLLogic.data.surplusMopUpCount = count),
);

declare module '../core/features' {
  interface FeatureClasses extends Provided<typeof classes> {}
}
