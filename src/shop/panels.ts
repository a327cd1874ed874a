export { ArmyShop } from './ArmyShop';
export { Recharge } from './Recharge';
export { Shop } from './Shop';
export { ShopBuyWnd } from './ShopBuyWnd';
export { CommonGiftDetail } from './CommonGiftDetail';
export { TriggerGift } from './TriggerGift';
