import { defineTexts } from '@brivel/core';

export const hostedOnlyTexts = defineTexts({
  en: {
    notice:
      'Available in the main app when connected. Save or complete this register’s work, then use Return to main app. Your offline orders and recovery tools stay on this device.',
    location: (page: string) => `In the main app, open Settings → ${page}.`,
    demo: 'The on-device demo focuses on offline checkout. Use the hosted demo for administration.',
    noAddress:
      'The main app address is not configured in this build. Local register and recovery tools remain available.',
    back: 'Back',
    titles: {
      'This page': 'This page',
      'Employee management': 'Employee management',
      'Time clock': 'Time clock',
      Schedule: 'Schedule',
      Tips: 'Tips',
      'Consumption area': 'Consumption area',
      'Online orders': 'Online orders',
      'Gap orders': 'Gap orders',
      'Cannabis operations': 'Cannabis operations',
      'Customer display': 'Customer display',
      'Kitchen print exclusions': 'Kitchen print exclusions',
      'Kitchen print colors': 'Kitchen print colors',
      'Delivery driver setup': 'Delivery driver setup',
      'Receipt layout': 'Receipt layout',
      'Catalog administration': 'Catalog administration',
      'Category editing': 'Category editing',
      'Product editing': 'Product editing',
      'Business administration': 'Business administration',
    },
  },
  es: {
    notice:
      'Disponible en la aplicación principal cuando haya conexión. Guarde o termine el trabajo de esta caja y luego use Volver a la aplicación principal. Sus pedidos sin conexión y las herramientas de recuperación permanecen en este dispositivo.',
    location: (page) => `En la aplicación principal, abra Ajustes → ${page}.`,
    demo: 'La demostración del dispositivo se centra en el cobro sin conexión. Use la demostración en línea para la administración.',
    noAddress:
      'Esta versión no tiene configurada la dirección de la aplicación principal. La caja local y las herramientas de recuperación siguen disponibles.',
    back: 'Atrás',
    titles: {
      'This page': 'Esta página',
      'Employee management': 'Gestión de empleados',
      'Time clock': 'Reloj de asistencia',
      Schedule: 'Horario',
      Tips: 'Propinas',
      'Consumption area': 'Área de consumo',
      'Online orders': 'Pedidos en línea',
      'Gap orders': 'Pedidos con datos faltantes',
      'Cannabis operations': 'Operaciones de cannabis',
      'Customer display': 'Pantalla del cliente',
      'Kitchen print exclusions': 'Exclusiones de impresión de cocina',
      'Kitchen print colors': 'Colores de impresión de cocina',
      'Delivery driver setup': 'Configuración de repartidores',
      'Receipt layout': 'Diseño del recibo',
      'Catalog administration': 'Administración del catálogo',
      'Category editing': 'Edición de categorías',
      'Product editing': 'Edición de productos',
      'Business administration': 'Administración del negocio',
    },
  },
});

export type HostedPageTitle = keyof typeof hostedOnlyTexts.en.titles;
