/*
 * Gives the interface its own short icon names and draws the matching lucide glyph, hidden from
 * assistive technology. A name is looked up in one table, whose component then receives size,
 * stroke and colour. Controls with an icon slot go through `renderIcon`, which accepts either such
 * a name or a ready element.
 */
import {
  ArrowLeftRight,
  Banknote,
  Bell,
  BookOpenText,
  Building2,
  Calendar,
  Camera,
  ChartColumn,
  Check,
  ChevronDown,
  ChevronLeft,
  ChevronRight,
  ChevronUp,
  CircleCheck,
  Clock,
  Cloud,
  ConciergeBell,
  Copy,
  CreditCard,
  Delete,
  Download,
  EllipsisVertical,
  Eye,
  EyeOff,
  FingerprintPattern,
  Flame,
  Gift,
  House,
  Image,
  Info,
  LayoutGrid,
  Leaf,
  ListFilter,
  Lock,
  LogOut,
  Minus,
  MonitorSmartphone,
  Moon,
  Pencil,
  Phone,
  Plus,
  Printer,
  QrCode,
  ReceiptText,
  RefreshCw,
  Search,
  Send,
  Settings,
  ShoppingBag,
  Star,
  StickyNote,
  Store,
  Sun,
  Ticket,
  Trash2,
  TrendingUp,
  TriangleAlert,
  Truck,
  User,
  Users,
  X,
} from "lucide-react";
import type { ReactNode } from "react";
import { type Color, cssColor } from "../theme/tokens.ts";

/**
 * The keys are also the type of the names, so a new entry can be used at once, while removing or
 * renaming one fails the type check wherever it is still used. Keep the object free of a wider
 * annotation such as `Record<string, ...>`, which would let any string pass as a name.
 */
const GLYPHS = {
  back: ChevronLeft,
  backspace: Delete,
  bag: ShoppingBag,
  bell: Bell,
  building: Building2,
  calendar: Calendar,
  camera: Camera,
  card: CreditCard,
  cash: Banknote,
  check: Check,
  chev: ChevronRight,
  chevDown: ChevronDown,
  chevUp: ChevronUp,
  circleCheck: CircleCheck,
  clock: Clock,
  close: X,
  cloud: Cloud,
  copy: Copy,
  device: MonitorSmartphone,
  download: Download,
  edit: Pencil,
  eye: Eye,
  eyeOff: EyeOff,
  filter: ListFilter,
  fingerprint: FingerprintPattern,
  flame: Flame,
  gift: Gift,
  home: House,
  image: Image,
  info: Info,
  leaf: Leaf,
  lock: Lock,
  logout: LogOut,
  menu: BookOpenText,
  minus: Minus,
  moon: Moon,
  more: EllipsisVertical,
  note: StickyNote,
  panel: ConciergeBell,
  phone: Phone,
  plus: Plus,
  print: Printer,
  qr: QrCode,
  receipt: ReceiptText,
  refresh: RefreshCw,
  reports: ChartColumn,
  search: Search,
  send: Send,
  settings: Settings,
  star: Star,
  store: Store,
  sun: Sun,
  switch: ArrowLeftRight,
  tables: LayoutGrid,
  ticket: Ticket,
  trash: Trash2,
  trend: TrendingUp,
  truck: Truck,
  user: User,
  users: Users,
  warning: TriangleAlert,
};

export type IconName = keyof typeof GLYPHS;

interface IconProps {
  name: IconName;
  size?: number;
  /** The colour of the surrounding text when absent. */
  color?: Color;
  stroke?: number;
}

/** Decoration only: whatever holds an icon names itself. */
export function Icon({ name, size = 20, color, stroke = 1.9 }: IconProps) {
  // The capital letter matters: JSX takes a lower-case tag for an HTML element.
  const Glyph = GLYPHS[name];
  return <Glyph aria-hidden size={size} strokeWidth={stroke} style={{ color: cssColor(color) }} />;
}

/** An icon's name, or any element to draw in its place. */
export type IconSlot = IconName | Exclude<ReactNode, string | Iterable<ReactNode>>;

/**
 * A string is taken for a name, which is why `IconSlot` rules out other text. Anything else, null
 * and false included, comes back untouched: `size` reaches only named icons, and an element must
 * bring its own.
 */
export function renderIcon(icon: IconSlot, size: number): ReactNode {
  return typeof icon === "string" ? <Icon name={icon} size={size} stroke={2} /> : icon;
}
