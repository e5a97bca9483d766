/** The ways in which work is paid, by their keys. */
export const paymentMethods: Record<string, string> = {
  cash: 'Cash',
  digital_transfer: 'Digital transfer',
  check: 'Check',
  other: 'Other agreed method',
};
