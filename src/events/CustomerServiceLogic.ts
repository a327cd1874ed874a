/**
 * Holds one mutable flag, shared without an instance and false at load.
 */
export class CustomerServiceLogic {
  static isShow = false;
}
