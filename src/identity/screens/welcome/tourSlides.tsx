/*
 * Supplies a fixed list of slides, each pairing its Spanish heading and sentence with a component
 * that draws the picture beside them. The list holds component references, not elements, so
 * whoever shows a slide renders its `Illustration`. Those components take no props and keep no
 * state: their labels and the $0.00 are literals, not live data.
 */
import { Icon } from "#src/ui/display/Icon.tsx";
import { Mono, Text } from "#src/ui/display/Text.tsx";
import { Divider, Row, Stack } from "#src/ui/layout/Stack.tsx";
import styles from "./tourSlides.module.css";

/**
 * The illustrations are named here before they are declared, which works because function
 * declarations are hoisted. As `const` arrow functions they would throw when this module loads.
 */
export const TOUR_SLIDES = [
  {
    key: "salon",
    title: "Tu salón, vivo",
    text: "Ve tus mesas libres, ocupadas y por cobrar de un vistazo. Las comandas llegan solas a la cocina.",
    Illustration: LiveFloor,
  },
  {
    key: "caja",
    title: "Corte de caja sin dolores",
    text: "Abre turno, registra movimientos y cierra con la diferencia calculada. Sin cuentas a mano.",
    Illustration: BalancedTill,
  },
  {
    key: "offline",
    title: "Siempre operando",
    text: "Sigue cobrando aunque se caiga el internet. Todo se sincroniza solo al volver la conexión.",
    Illustration: SyncedCloud,
  },
];

function LiveFloor() {
  return (
    <div className={styles.floor}>
      <span data-tone="success" />
      <span data-tone="accent" />
      <span data-tone="warning" />
      <span data-tone="accent" />
      <span data-tone="success" />
      <span data-tone="success" />
    </div>
  );
}

/**
 * A shift that balances: expected and counted are blank bars, and the difference is zero. Each
 * label is also its row's key, so the labels must stay distinct.
 */
function BalancedTill() {
  return (
    <Stack style={{ width: 250 }}>
      {["Esperado", "Contado"].map((label) => (
        <Row key={label} justify="between">
          <Text size={13} weight={600} color="ink2">
            {label}
          </Text>
          <span className={styles.placeholder} />
        </Row>
      ))}
      <Divider />
      <Row className={styles.difference}>
        <span className={styles.check}>
          <Icon name="check" size={16} stroke={3} color="bgCard" />
        </span>
        <Text grow size={13} weight={700}>
          Diferencia
        </Text>
        <Mono weight={800}>$0.00</Mono>
      </Row>
    </Stack>
  );
}

function SyncedCloud() {
  return (
    <Stack align="center" gap={16}>
      <span className={styles.cloud}>
        <Icon name="cloud" size={44} color="accent" />
      </span>
      <Row className={styles.synced}>
        <Icon name="switch" size={18} stroke={2.2} color="success" />
        <Text size={13} weight={700}>
          Sincronizado
        </Text>
      </Row>
    </Stack>
  );
}
