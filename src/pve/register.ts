import { ManageBasis } from '../core/ManageBasis';
import { BattleType } from '../core/BattleType';
import { addHooks } from '../core/features';
import { VipLogic } from '../shop/VipLogic';
import { InstanceBZLLLogic } from './InstanceBZLLLogic';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';
import { InstanceYXYZLogic } from './InstanceYXYZLogic';
import { InstanceDWLogic } from './InstanceDWLogic';
import { InstanceJDZYLogic } from './InstanceJDZYLogic';
import { InstanceXBLogic } from './InstanceXBLogic';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';

const provided = { InstanceDWLogic, InstanceJDZYLogic, InstanceXBLogic, InstanceYXSLLogic };
type Provided = typeof provided;
declare module '../core/ManageBasis' {
  interface FeatureClasses extends Provided {}
}
Object.assign(ManageBasis.classes, provided);

addHooks({ InstanceBZLLLogic, InstanceDFDJLogic, InstanceYXYZLogic });

// What the server counts as uses of these modes is their own number.
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_YXYZ, ({ count }) => (InstanceYXYZLogic.data.resetCount = count));
VipLogic.onPurchase.set(BattleType.COMBAT_TYPE_FB_DFDJ, ({ count }) => (InstanceDFDJLogic.refreshTimes = count));
VipLogic.onPurchase.set(
  BattleType.COMBAT_TYPE_FB_BZLL,
  ({ count }) => (InstanceBZLLLogic.data.surplusMopUpCount = count),
);
