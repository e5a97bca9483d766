/** The fields of a door report with their labels, in the order of the form. */
import type {
  DoorAmount,
  DoorCost,
  MerchPayment,
  StaffPosition,
  TicketKind,
} from '../../records/door-report-records.ts';

export const amountLabels: Record<DoorAmount, string> = {
  doorRate: 'Door / day-of price',
  presaleRate: 'Presale price',
  drawer: 'Total door cash counted',
  till: 'Opening till',
  tips: 'Cash tips',
};

export const ticketLabels: Record<TicketKind, string> = {
  card: 'Card',
  onlineGA: 'Online GA',
  onlineDOS: 'Online day-of',
  venmo: 'Venmo',
  cashapp: 'Cash App',
  zelle: 'Zelle',
};

export const costLabels: Record<DoorCost, string> = {
  hospitality: 'Hospitality',
  soundRental: 'Sound rental',
  drumRental: 'Drum rental',
  guarantee: 'Guarantee(s)',
};

export const positionLabels: Record<StaffPosition, string> = {
  door: 'Door',
  sound: 'Sound Engineer',
  show_lead: 'Show Lead',
};

export const merchLabels: Record<MerchPayment, string> = {
  venmo: 'Venmo',
  cashapp: 'Cash App',
  zelle: 'Zelle',
  cash: 'Cash',
  card: 'Card',
};

export const mostRows = { hourly: 36, staff: 30, merch: 30 };

export type RowGroup = keyof typeof mostRows;

/** Builds an object with a value for each field of one of these tables. */
export const eachOf = <Key extends string, Made>(
  labels: Record<Key, string>,
  make: (key: Key) => Made,
): Record<Key, Made> =>
  Object.fromEntries(Object.keys(labels).map((key) => [key, make(key as Key)])) as Record<Key, Made>;
