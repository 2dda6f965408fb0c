-- The demo world: what a new database begins with when the server is started with --demo. Everybody's password is
-- demo1234. Names are invented. Ids are fixed, because pictures are named after them.

-- Zones and settings

INSERT INTO GeoFences (KIND, GEOFENCE, C, AREAKM2, MAIN_AREA) VALUES
    ('area', 'Zona Caribe', '[1]=-87.20;[2]=20.55^[1]=-86.98;[2]=20.55^[1]=-86.98;[2]=20.75^[1]=-87.20;[2]=20.75', 509.08, 'T'),
    ('area', 'Costa Sur', '[1]=-87.40;[2]=20.30^[1]=-87.20;[2]=20.30^[1]=-87.20;[2]=20.50^[1]=-87.40;[2]=20.50', 463.55, 'T'),
    ('area', 'Barrio Centro', '[1]=-87.09;[2]=20.62^[1]=-87.07;[2]=20.62^[1]=-87.07;[2]=20.64^[1]=-87.09;[2]=20.64', 4.63, 'F'),
    ('rate', 'Centro', '[1]=-87.09;[2]=20.62^[1]=-87.07;[2]=20.62^[1]=-87.07;[2]=20.64^[1]=-87.09;[2]=20.64', 4.63, 'F'),
    ('rate', 'Aeropuerto', '[1]=-87.12;[2]=20.66^[1]=-87.10;[2]=20.66^[1]=-87.10;[2]=20.68^[1]=-87.12;[2]=20.68', 4.63, 'F'),
    ('rate', 'Muelle', '[1]=-87.08;[2]=20.61^[1]=-87.07;[2]=20.61^[1]=-87.07;[2]=20.618^[1]=-87.08;[2]=20.618', 0.93, 'F');

-- A fixed rate for both ways names each end once: with both on either side it would also hold within a zone.
INSERT INTO geozones
    (ZONE_NAME, SURCHARGE, PICKUP, DROPOFF, FIXED_RATE, BOTH_WAYS, FIXED_RATE_VEHICLES, ROUTE_STARTS, ZONE_KEYWORDS)
VALUES
    ('Centro - Aeropuerto', 450, 'F', 'F', 'T', 'T', '[Sedan][Van]', '[Centro]', '[Aeropuerto]'),
    ('Muelle', 15, 'T', 'F', 'F', 'F', '', '', ''),
    ('Aeropuerto', 20, 'F', 'T', 'F', 'F', '', '', '');

INSERT INTO Settings (AVAILABLE_AREA) VALUES (''), ('[Zona Caribe]'), ('[Costa Sur]');
UPDATE Settings SET
    USERS_VIRTUAL_GPS = 'admin@demo.test', BASE_CURRENCY_INITIALS = 'MXN', BASE_LANGUAGE_CODE = 'es',
    HUSO_HORARIO = 'Cancún', APP_DOWNLOADS_URL = 'https://example.com/app',
    PAYMENTS_DEMO = 'T', PREPAID_CREDIT_CARD_RIDES = 'T', MERCADOPAGO_AVAILABLE = 'T',
    MERCADOPAGO_PUBLIC_KEY = 'demo', MERCADOPAGO_ACCESS_TOKEN = 'demo',
    ZELPAY_MERCHANT_ID = 'demo-merchant', ZELPAY_MERCHANT_ID2 = 'demo-merchant-2',
    ZELPAY_MERCHANT_ID3 = 'demo-merchant-3', ZELPAY_AVAILABLE_AREA2 = '[Costa Sur]',
    MIN_TEST_CHARGE = 1, MAX_TEST_CHARGE = 10, PAYMENTS_ROUND_VALUES_LEVEL = 2,
    PLATFORM_USAGE_CHARGE_USER = 5, PLATFORM_USAGE_CHARGE_DRIVER = 2, PLATFORM_USAGE_CHARGE_BUSINESS = 0.035,
    RATE_COMMISION = 0.1, ADMIN_COMMISSION_WALLET_RECHARGE_PERCENTAGE = 0.04,
    ADMIN_COMMISSION_WALLET_RECHARGE_VALUE = 3, ADMIN_COMMISSION_TICKET_SALE = 0.1,
    ADMIN_COMMISSION_WALLET_TRANSFER = 1,
    ENABLE_WALLET_TRANSFERS = 'T', ENABLE_WALLET_GIFTCARDS = 'T', WALLET_TRANSFER_OTP_VERIFICATION = 'T',
    WALLET_OTP_DESTINATION = 'SMS and Email', MIN_AMOUNT_WALLET_TRANSFER = 1, MAX_AMOUNT_WALLET_TRANSFER = 5000,
    MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY = 10000, MIN_WALLET_RECHARGE = 50, MAX_WALLET_RECHARGE = 5000,
    BANK_TRANSFERENCE_DELAY_DAYS = 2, BANK_TRANSFERENCE_MIN_AMOUNT = 50, BANK_TRANSFERENCE_PERCENTAGE_CHARGE = 0.01,
    BANK_TRANSFERENCE_AMOUNT_CHARGE = 5,
    PAYMENT_OPTIONS_RIDE = 'Cash-Card-Wallet', PAYMENT_OPTIONS_BUSINESS = 'Cash-Card-Wallet',
    PAYMENT_OPTIONS_DELIVERY = 'Cash-Card-Wallet', PAYMENT_OPTIONS_DELIVERY4 = 'Cash-Card-Wallet',
    MAX_CASH_CHARGE = 5000, MAX_CASH_CHARGE2 = 5000, MAX_CASH_CHARGE3 = 5000, MAX_CASH_CHARGE4 = 5000,
    MAX_WALLET_CHARGE = 5000, MAX_WALLET_CHARGE2 = 5000, MAX_WALLET_CHARGE3 = 5000, MAX_WALLET_CHARGE4 = 5000,
    MAX_CREDITCARD_CHARGE = 5000, MAX_CREDITCARD_CHARGE2 = 5000, MAX_CREDITCARD_CHARGE3 = 5000,
    MAX_CREDITCARD_CHARGE4 = 5000,
    ENABLE_EMAIL_VERIFICATION = 'T', ENABLE_PHONE_VERIFICATION = 'T', ENABLE_WHATSAPP_VERIFICATION = 'T',
    RIDE_SECURITY_CODE = 'T', ECOMMERCE_SECURITY_CODE = 'T',
    BASIC_CHARGE_FOR_DELIVERY = 45, ADDITIONAL_CHARGE_FOR_DELIVERY_PER_KM = 7,
    DELIVERY_MANDATORY_TIP_PERCENTAGE = 0.05, BUSINESS_SEARCH_RADIUS_MTS = 10000, DELIVERY_DISPATCH_RADIUS_MTS = 10000,
    DRIVER_DISPATCH_RADIUS_MTS = 10000, MIN_DISTANCE = 100, DRIVER_STANDARD_WAITING_TIME = 10,
    MAX_TIME_TO_CANCEL_BEFORE_ARRIVAL_NO_FEE = 3, CANCELLATION_FEE_PERCENTAGE_BEFORE_ARRIVAL = 0.1,
    MAX_TIME_TO_CANCEL_AFTER_ACCEPTING_RIDE_NO_FEE = 3, CANCELLATION_FEE_PERCENTAGE_AFTER_ACCEPTING_RIDE = 0.1,
    CANCELLATION_FEE_PERCENTAGE_FOR_PASSENGER_AFTER_ACCEPTING_RIDE = 0.1, DRIVER_CANCELLATION_FEE_PERCENTAGE = 0.1,
    DRIVER_CANCELLATION_REASONS = 'El pasajero no llegó*El vehículo tiene una falla*Accidente en la ruta*Otro motivo',
    CLICKATELL_SMS_KEY = 'demo', CLICKATELL_WHATSAPP_KEY = 'demo', DIALOG360_WHATSAPP_KEY = 'demo',
    DIALOG360_NAMESPACE = 'demo', LOCATIONIQ_KEY = 'demo', GOOGLE_CLOUD_KEY = 'demo',
    EMAIL_NAME_FROM = 'Quorvia', EMAIL_ADDRESS_FROM = 'hola@demo.test', EMAIL_SMTP_SERVER = 'mail.demo.test',
    EMAIL_SMTP_PORT = '587', EMAIL_ACCOUNT_FROM = 'hola@demo.test',
    EMAIL_NEW_VEHICLE = 'admin@demo.test', EMAIL_NEW_BUSINESS = 'admin@demo.test', EMAIL_NEW_ITEM = 'admin@demo.test',
    WHATSAPP_NEW_VEHICLE = '529841000006', WHATSAPP_NEW_BUSINESS = '529841000006', WHATSAPP_NEW_ITEM = '529841000006',
    APP_REFERRAL_SYSTEM = 'T', APP_REFERRAL_TEMPLATE_SYSTEM = 'gateway', APP_REFERRAL_TEMPLATE = 'invitation',
    APP_REFERRAL_INVITATION = 'Te invito a Quorvia',
    REFERRALS_DRIVER_AMOUNT_REQUIRED = 5, REFERRALS_DRIVER_PERIOD_OF_TIME = 30, REFERRALS_DRIVER_PRIZE_AMOUNT = 100,
    REFERRALS_PASSENGER_AMOUNT_REQUIRED = 3, REFERRALS_PASSENGER_PERIOD_OF_TIME = 30,
    REFERRALS_PASSENGER_PRIZE_AMOUNT = 50,
    TRIPS_DRIVER_AMOUNT_REQUIRED = 20, TRIPS_DRIVER_PERIOD_OF_TIME = 7, TRIPS_DRIVER_PRIZE_AMOUNT = 200,
    TRIPS_PASSENGER_AMOUNT_REQUIRED = 10, TRIPS_PASSENGER_PERIOD_OF_TIME = 30, TRIPS_PASSENGER_PRIZE_AMOUNT = 50,
    W_PHONE_TO_RECEIVE_DATA_UPDATED_T = 'data_updated',
    W_NOTIFICATION_SOUND_REGISTRATION = 'gateway', W_NOTIFICATION_SOUND_REGISTRATION_T = 'registration',
    W_NOTIFICATION_SOUND_REFERRAL_PRIZE = 'gateway', W_NOTIFICATION_SOUND_REFERRAL_PRIZE_T = 'referral_prize',
    W_NOTIFICATION_SOUND_BANK_TRANSFER = 'gateway', W_NOTIFICATION_SOUND_BANK_TRANSFER_T = 'bank_transfer',
    W_NOTIFICATION_SOUND_RECOVER_PASSWORD = 'gateway', W_NOTIFICATION_SOUND_RECOVER_PASSWORD_T = 'recover_password',
    W_NOTIFICATION_SOUND_NEW_RIDE = 'gateway', W_NOTIFICATION_SOUND_NEW_RIDE_T = 'new_ride',
    W_NOTIFICATION_SOUND_NEW_DELIVERY = 'gateway', W_NOTIFICATION_SOUND_NEW_DELIVERY_T = 'new_delivery',
    W_NOTIFICATION_SOUND_NEW_BUSINESS_ORDER = 'gateway', W_NOTIFICATION_SOUND_NEW_BUSINESS_ORDER_T = 'new_business_order',
    W_NOTIFICATION_SOUND_NEW_CHAT_MESSAGE = 'gateway', W_NOTIFICATION_SOUND_NEW_CHAT_MESSAGE_T = 'new_chat_message',
    W_NOTIFICATION_SOUND_CAR_ARRIVED = 'gateway', W_NOTIFICATION_SOUND_CAR_ARRIVED_T = 'car_arrived',
    W_NOTIFICATION_SOUND_PASSENGER_CONFIRMED_ARRIVAL = 'gateway', W_NOTIFICATION_SOUND_PASSENGER_CONFIRMED_ARRIVAL_T = 'passenger_confirmed_arrival',
    W_NOTIFICATION_SOUND_RIDE_COMPLETED = 'gateway', W_NOTIFICATION_SOUND_RIDE_COMPLETED_T = 'ride_completed',
    W_NOTIFICATION_SOUND_DELIVERY_COMPLETED = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_COMPLETED_T = 'delivery_completed',
    W_NOTIFICATION_SOUND_DELIVERY_PENDING_ORDER = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_PENDING_ORDER_T = 'delivery_pending_order',
    W_NOTIFICATION_SOUND_DELIVERY_IN_PROGRESS_ORDER = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_IN_PROGRESS_ORDER_T = 'delivery_in_progress_order',
    W_NOTIFICATION_SOUND_DELIVERY_WAITING_FOR_DELIVERY = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_WAITING_FOR_DELIVERY_T = 'delivery_waiting_for_delivery',
    W_NOTIFICATION_SOUND_DELIVERY_DELIVERY_IN_PROGRESS = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_DELIVERY_IN_PROGRESS_T = 'delivery_delivery_in_progress',
    W_NOTIFICATION_SOUND_DELIVERY_COMPLETED_2 = 'gateway', W_NOTIFICATION_SOUND_DELIVERY_COMPLETED_2_T = 'delivery_completed_2',
    W_NOTIFICATION_SOUND_REJECTED_ORDER = 'gateway', W_NOTIFICATION_SOUND_REJECTED_ORDER_T = 'rejected_order',
    W_NEW_VEHICLE_ADDED = 'gateway', W_NEW_VEHICLE_ADDED_T = 'new_vehicle_added',
    W_NEW_BUSINESS_ADDED = 'gateway', W_NEW_BUSINESS_ADDED_T = 'new_business_added',
    W_NEW_ITEM_ADDED = 'gateway', W_NEW_ITEM_ADDED_T = 'new_item_added',
    W_NEW_RIDE_SHARED = 'gateway', W_NEW_RIDE_SHARED_T = 'new_ride_shared',
    W_NEW_RIDE_SHARED_EMERGENCY = 'gateway', W_NEW_RIDE_SHARED_EMERGENCY_T = 'new_ride_shared_emergency',
    W_NEW_RIDE_SHARED_URL = 'gateway', W_NEW_RIDE_SHARED_URL_T = 'new_ride_shared_url',
    W_NEW_RIDE_SHARED_APP = 'gateway', W_NEW_RIDE_SHARED_APP_T = 'new_ride_shared_app';
-- The south is another country: its money is worth about ten times as much, and its cards are charged.
UPDATE Settings SET BASE_CURRENCY_INITIALS = 'BZD', HUSO_HORARIO = 'Belice', PAYMENTS_DEMO = 'F', MAX_TEST_CHARGE = 3,
    PLATFORM_USAGE_CHARGE_USER = 1, PLATFORM_USAGE_CHARGE_DRIVER = 0.5, PLATFORM_USAGE_CHARGE_BUSINESS = 0.05,
    RATE_COMMISION = 0.2, ADMIN_COMMISSION_WALLET_RECHARGE_PERCENTAGE = 0.06, ADMIN_COMMISSION_WALLET_RECHARGE_VALUE = 0.5,
    ADMIN_COMMISSION_TICKET_SALE = 0.2, ADMIN_COMMISSION_WALLET_TRANSFER = 0.25, MAX_AMOUNT_WALLET_TRANSFER = 500,
    MAX_AMOUNT_WALLET_TRANSFERS_PER_DAY = 800, MIN_WALLET_RECHARGE = 5, MAX_WALLET_RECHARGE = 500,
    BANK_TRANSFERENCE_DELAY_DAYS = 4, BANK_TRANSFERENCE_MIN_AMOUNT = 10, BANK_TRANSFERENCE_PERCENTAGE_CHARGE = 0.02,
    BANK_TRANSFERENCE_AMOUNT_CHARGE = 1, BASIC_CHARGE_FOR_DELIVERY = 7, ADDITIONAL_CHARGE_FOR_DELIVERY_PER_KM = 1,
    CANCELLATION_FEE_PERCENTAGE_BEFORE_ARRIVAL = 0.2, CANCELLATION_FEE_PERCENTAGE_AFTER_ACCEPTING_RIDE = 0.2,
    CANCELLATION_FEE_PERCENTAGE_FOR_PASSENGER_AFTER_ACCEPTING_RIDE = 0.2, DRIVER_CANCELLATION_FEE_PERCENTAGE = 0.2,
    REFERRALS_DRIVER_PRIZE_AMOUNT = 10, REFERRALS_PASSENGER_PRIZE_AMOUNT = 5,
    TRIPS_DRIVER_PRIZE_AMOUNT = 20, TRIPS_PASSENGER_PRIZE_AMOUNT = 5
WHERE AVAILABLE_AREA = '[Costa Sur]';

-- Catalogues

INSERT INTO Vehicle_Types (ID, VTYPE, FOR_RIDE, FOR_DELIVERY, PRICE_PER_KMS, PRICE_PER_MIN, BASE_FARE, MINIMUM_FARE,
    USER_CANCELLATION_TIME_LIMIT, USER_CANCELLATION_CHARGES, WAITING_TIME_LIMIT, WAITING_CHARGES,
    IN_TRANSIT_WAITING_FEE_PER_MINUTE, AVAILABLE_SEATS_PERSON_CAPACITY) VALUES
    (1, 'Sedan', 'T', 'T', 9, 1.5, 25, 45, 3, 15, 5, 2, 1, 4),
    (2, 'Van', 'T', 'T', 13, 2, 40, 70, 3, 20, 5, 3, 2, 7),
    (3, 'Moto', 'T', 'T', 6, 1, 15, 30, 3, 10, 5, 1, 1, 1),
    -- The south has the same ones: a driver picks his from all of them.
    (4, 'Sedan', 'T', 'T', 1.2, 0.2, 3, 6, 3, 2, 5, 0.3, 0.2, 4),
    (5, 'Van', 'T', 'T', 1.8, 0.3, 5, 9, 3, 3, 5, 0.4, 0.3, 7),
    (6, 'Moto', 'T', 'T', 0.8, 0.1, 2, 4, 3, 1, 5, 0.2, 0.1, 1);
UPDATE Vehicle_Types SET
    MONDAY_START_TIME0 = '12:00 AM', MONDAY_END_TIME0 = '07:00 AM', MONDAY_MULTIPLIER0 = 1.2,
    MONDAY_START_TIME1 = '07:00 AM', MONDAY_END_TIME1 = '10:00 PM', MONDAY_MULTIPLIER1 = 1,
    MONDAY_START_TIME2 = '10:00 PM', MONDAY_END_TIME2 = '11:59 PM', MONDAY_MULTIPLIER2 = 1.2,
    TUESDAY_START_TIME0 = '12:00 AM', TUESDAY_END_TIME0 = '07:00 AM', TUESDAY_MULTIPLIER0 = 1.2,
    TUESDAY_START_TIME1 = '07:00 AM', TUESDAY_END_TIME1 = '10:00 PM', TUESDAY_MULTIPLIER1 = 1,
    TUESDAY_START_TIME2 = '10:00 PM', TUESDAY_END_TIME2 = '11:59 PM', TUESDAY_MULTIPLIER2 = 1.2,
    WEDNESDAY_START_TIME0 = '12:00 AM', WEDNESDAY_END_TIME0 = '07:00 AM', WEDNESDAY_MULTIPLIER0 = 1.2,
    WEDNESDAY_START_TIME1 = '07:00 AM', WEDNESDAY_END_TIME1 = '10:00 PM', WEDNESDAY_MULTIPLIER1 = 1,
    WEDNESDAY_START_TIME2 = '10:00 PM', WEDNESDAY_END_TIME2 = '11:59 PM', WEDNESDAY_MULTIPLIER2 = 1.2,
    THURSDAY_START_TIME0 = '12:00 AM', THURSDAY_END_TIME0 = '07:00 AM', THURSDAY_MULTIPLIER0 = 1.2,
    THURSDAY_START_TIME1 = '07:00 AM', THURSDAY_END_TIME1 = '10:00 PM', THURSDAY_MULTIPLIER1 = 1,
    THURSDAY_START_TIME2 = '10:00 PM', THURSDAY_END_TIME2 = '11:59 PM', THURSDAY_MULTIPLIER2 = 1.2,
    FRIDAY_START_TIME0 = '12:00 AM', FRIDAY_END_TIME0 = '07:00 AM', FRIDAY_MULTIPLIER0 = 1.2,
    FRIDAY_START_TIME1 = '07:00 AM', FRIDAY_END_TIME1 = '10:00 PM', FRIDAY_MULTIPLIER1 = 1,
    FRIDAY_START_TIME2 = '10:00 PM', FRIDAY_END_TIME2 = '11:59 PM', FRIDAY_MULTIPLIER2 = 1.2,
    SATURDAY_START_TIME0 = '12:00 AM', SATURDAY_END_TIME0 = '07:00 AM', SATURDAY_MULTIPLIER0 = 1.2,
    SATURDAY_START_TIME1 = '07:00 AM', SATURDAY_END_TIME1 = '10:00 PM', SATURDAY_MULTIPLIER1 = 1,
    SATURDAY_START_TIME2 = '10:00 PM', SATURDAY_END_TIME2 = '11:59 PM', SATURDAY_MULTIPLIER2 = 1.2,
    SUNDAY_START_TIME0 = '12:00 AM', SUNDAY_END_TIME0 = '07:00 AM', SUNDAY_MULTIPLIER0 = 1.2,
    SUNDAY_START_TIME1 = '07:00 AM', SUNDAY_END_TIME1 = '10:00 PM', SUNDAY_MULTIPLIER1 = 1,
    SUNDAY_START_TIME2 = '10:00 PM', SUNDAY_END_TIME2 = '11:59 PM', SUNDAY_MULTIPLIER2 = 1.2;
UPDATE Vehicle_Types SET AREAS = CASE WHEN ID < 4 THEN '[Zona Caribe][]' ELSE '[Costa Sur]' END;  -- []: outside of all areas
-- In the south the day is short: it ends at six.
UPDATE Vehicle_Types SET
    MONDAY_END_TIME1 = '06:00 PM', MONDAY_START_TIME2 = '06:00 PM', MONDAY_MULTIPLIER2 = 1.5,
    TUESDAY_END_TIME1 = '06:00 PM', TUESDAY_START_TIME2 = '06:00 PM', TUESDAY_MULTIPLIER2 = 1.5,
    WEDNESDAY_END_TIME1 = '06:00 PM', WEDNESDAY_START_TIME2 = '06:00 PM', WEDNESDAY_MULTIPLIER2 = 1.5,
    THURSDAY_END_TIME1 = '06:00 PM', THURSDAY_START_TIME2 = '06:00 PM', THURSDAY_MULTIPLIER2 = 1.5,
    FRIDAY_END_TIME1 = '06:00 PM', FRIDAY_START_TIME2 = '06:00 PM', FRIDAY_MULTIPLIER2 = 1.5,
    SATURDAY_END_TIME1 = '06:00 PM', SATURDAY_START_TIME2 = '06:00 PM', SATURDAY_MULTIPLIER2 = 1.5,
    SUNDAY_END_TIME1 = '06:00 PM', SUNDAY_START_TIME2 = '06:00 PM', SUNDAY_MULTIPLIER2 = 1.5
WHERE AREAS = '[Costa Sur]';

INSERT INTO Plans (KIND, BUSINESS_CODE, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION, PANIC, FLEET, GRACE_PERIOD_MONTH,
    IS_DEFAULT, PLAN_PROMOTIONAL_DAYS, PLAN_DESCRIPTION1, PLAN_DESCRIPTION2) VALUES
    ('user', '', 'SOS Inicio', '', 0, 'T', 'F', 0, 'T', 30, 'Botón de pánico', 'Gratis durante el primer mes'),
    ('user', '', 'SOS Mensual', 'Fixed per Month', 49, 'T', 'F', 0, 'F', 0, 'Botón de pánico', 'Un mes de cobertura'),
    ('vehicle', '', 'Conductor 15%', '% per Transaction', 0.15, 'T', 'F', 0, 'F', 0, 'Sin renta', '15% de cada viaje'),
    ('vehicle', '', 'Conductor Diario', 'Fixed per Day', 40, 'F', 'F', 0, 'F', 0, 'Un día', 'Sin comisión por viaje'),
    ('vehicle', '', 'Conductor Semanal', 'Fixed per Week', 220, 'F', 'F', 0, 'F', 0, 'Una semana', 'Sin comisión por viaje'),
    ('vehicle', '', 'Flotilla Mensual', 'Fixed per Month', 690, 'T', 'T', 1, 'F', 0, 'Para flotillas',
     'El primer mes es gratis'),
    ('vehicle', '', 'Conductor por Viaje', 'Fixed per Transaction', 6, 'F', 'F', 0, 'F', 0, 'Sin renta', '6 pesos por viaje'),
    ('business', 'food', 'Tienda 12%', '% per Transaction', 0.12, 'F', 'F', 0, 'F', 0, 'Sin renta', '12% de cada venta'),
    ('business', 'food', 'Tienda Mensual', 'Fixed per Month', 390, 'T', 'F', 2, 'F', 0, 'Un mes',
     'Los dos primeros meses son gratis'),
    ('business', 'health', 'Tienda 12%', '% per Transaction', 0.12, 'F', 'F', 0, 'F', 0, 'Sin renta', '12% de cada venta'),
    ('business', 'shops', 'Tienda por Venta', 'Fixed per Transaction', 9, 'F', 'F', 0, 'F', 0, 'Sin renta', '9 pesos por venta'),
    ('advertisement', 'food', 'Anuncio Mensual', 'Fixed per Month', 150, 'F', 'F', 1, 'F', 0, 'Un mes', 'El primer mes es gratis'),
    ('advertisement', 'health', 'Anuncio Semanal', 'Fixed per Week', 60, 'F', 'F', 0, 'F', 0, 'Una semana', ''),
    ('advertisement', 'shops', 'Anuncio Semanal', 'Fixed per Week', 60, 'F', 'F', 0, 'F', 0, 'Una semana', ''),
    ('user', '', 'SOS Semanal', 'Fixed per Week', 15, 'T', 'F', 0, 'F', 0, 'Botón de pánico', 'Una semana de cobertura');
UPDATE Plans SET GEOFENCE = 'Zona Caribe';
-- Those of the south have the same names, and say something else.
INSERT INTO Plans (KIND, GEOFENCE, BUSINESS_CODE, PLAN_NAME, COMMISSION_TYPE, APP_COMMISSION, PANIC, FLEET, GRACE_PERIOD_MONTH,
    IS_DEFAULT, PLAN_PROMOTIONAL_DAYS, PLAN_DESCRIPTION1, PLAN_DESCRIPTION2) VALUES
    ('user', 'Costa Sur', '', 'SOS Inicio', '', 0, 'F', 'F', 0, 'T', 7, 'Noticias del tránsito', 'Gratis durante una semana'),
    ('user', 'Costa Sur', '', 'SOS Mensual', 'Fixed per Month', 6, 'T', 'F', 0, 'F', 0, 'Botón de pánico', 'Un mes de cobertura'),
    ('vehicle', 'Costa Sur', '', 'Conductor 15%', '% per Transaction', 0.15, 'F', 'F', 0, 'F', 0, 'Sin renta', 'Sin botón de pánico'),
    ('vehicle', 'Costa Sur', '', 'Conductor Diario', 'Fixed per Day', 5, 'T', 'F', 0, 'F', 0, 'Un día', 'Con botón de pánico'),
    ('vehicle', 'Costa Sur', '', 'Conductor por Viaje', 'Fixed per Transaction', 1, 'F', 'F', 0, 'F', 0, 'Sin renta', '1 dólar por viaje'),
    ('business', 'Costa Sur', 'food', 'Tienda por Venta', 'Fixed per Transaction', 2, 'F', 'F', 0, 'F', 0, 'Sin renta', '2 dólares por venta'),
    ('business', 'Costa Sur', '', 'Tienda Mensual', 'Fixed per Month', 45, 'F', 'F', 0, 'F', 0, 'Un mes', 'Sin comisión por venta'),
    ('advertisement', 'Costa Sur', '', 'Anuncio Semanal', 'Fixed per Week', 7, 'F', 'F', 0, 'F', 0, 'Una semana', '');

INSERT INTO Business_Types (BUSINESS_CODE, BUSINESS_TYPE, POSITION) VALUES
    ('food', 'Comida', 1), ('health', 'Salud', 2), ('shops', 'Tiendas', 3);
INSERT INTO Business_Categories (BUSINESS_CATEGORY_CODE, BUSINESS_CATEGORY, BUSINESS_CODE, POSITION) VALUES
    ('bakery', 'Panadería y pizza', 'food', 1), ('seafood', 'Mariscos', 'food', 2),
    ('pharmacy', 'Farmacia', 'health', 1), ('optics', 'Óptica', 'health', 2),
    ('gifts', 'Regalos', 'shops', 1), ('hardware', 'Ferretería', 'shops', 2);

INSERT INTO Makes (MAKE) VALUES
    ('Audax'), ('Brisa'), ('Corvo'), ('Delta'), ('Estrella'), ('Fargo'), ('Liebre'), ('Norte'), ('Orión'), ('Tero'), ('Veloz');
INSERT INTO Countries (COUNTRY2, COUNTRY) VALUES
    ('AR', 'Argentina'), ('BZ', 'Belice'), ('CO', 'Colombia'), ('ES', 'España'), ('GT', 'Guatemala'), ('MX', 'México'),
    ('US', 'Estados Unidos');
INSERT INTO Cities (CITY2, CITY, STATE2, STATE, COUNTRY) VALUES
    ('PCA', 'Playa Caribe', 'CCA', 'Costa Caribe', 'México'), ('PSU', 'Puerto Sur', 'CSU', 'Costa Sur', 'Belice'),
    ('PAL', 'Palenque', 'SVE', 'Selva Verde', 'México'), ('SAU', 'San Aurelio', 'SVE', 'Selva Verde', 'México'),
    ('MED', 'Medellín', 'ANT', 'Antioquia', 'Colombia'), ('BNO', 'Bahía Norte', 'FLO', 'Florida', 'Estados Unidos');

-- People

INSERT INTO Users (ID, FIRST_NAME, LAST_NAME, EMAIL, PASSWORD, PHONE, REFERRAL_CODE, REFERRED_BY, REGISTERED_AT) VALUES
    (1, 'Ana', 'Rivero', 'ana@demo.test', '8108bc58a0ebfc4d7bbb662cecf69fd216aeafb8e29b7743f2db878bb19573a9',
     '+52 984 100 0001', 'ana', 0, datetime(NOW(), '-90 days')),
    (2, 'Dario', 'Lomas', 'dario@demo.test', '67f511ccef05c14662dd6be43c4df5e9f2a1bd29f2c619028a5ce6fdb5d9e4ba',
     '+52 984 100 0002', 'dario', 0, datetime(NOW(), '-80 days')),
    (3, 'Celia', 'Prado', 'celia@demo.test', '2573954f9e4c9c6c097f551130ce254e5bd8b11b9bd0619fe36472fad1fdd0cc',
     '+52 984 100 0003', 'celia', 0, datetime(NOW(), '-70 days')),
    (4, 'Bruno', 'Salas', 'bruno@demo.test', 'abfbc9f4b85dca4e415697ec4a93bdf3e2c2e1bf240c7ede3e240f07e2d41f46',
     '+52 984 100 0004', 'bruno', 0, datetime(NOW(), '-60 days')),
    (5, 'Eva', 'Montes', 'eva@demo.test', 'ecc0be8afbc358b2e928b892f3abf41430e8641abed7c2efae911da38d7e3e3d',
     '+52 984 100 0005', 'eva', 1, max(datetime(NOW(), '-1 hour'), datetime(NOW(), 'start of month'))),
    (6, 'Gabi', 'Ortega', 'admin@demo.test', '2f09e15b439b0916f7df3d53219ee1d5e3cf282e76e9225a85bc3a9d43dd8d7a',
     '+52 984 100 0006', 'gabi', 0, datetime(NOW(), '-90 days')),
    -- Those whom Ana follows: Lina on her ride with Mateo, and Pablo, who needs help.
    (10, 'Lina', 'Duarte', 'lina@demo.test', '6b4c4e2a1abea14a679b6e85565b6cc3c5d9e2f0d13350d9445c10b7971c5c2f',
     '+52 984 100 0010', 'lina', 0, datetime(NOW(), '-40 days')),
    (11, 'Mateo', 'Ruiz', 'mateo@demo.test', '436ef5578c5df6ecda8e6df6655947066c004f847974a6d411199691c45fdc62',
     '+52 984 100 0011', 'mateo', 0, datetime(NOW(), '-45 days')),
    (12, 'Pablo', 'Arce', 'pablo@demo.test', 'd26b9ee5853e78603602d07caa4f4db8fc22e45b512cd5ecfea905459c69af0d',
     '+52 984 100 0012', 'pablo', 0, datetime(NOW(), '-40 days'));
-- Three drivers who only stand on the map and can't sign in.
INSERT INTO Users (ID, FIRST_NAME, LAST_NAME, PHONE, REGISTERED_AT) VALUES
    (7, 'Hugo', 'Rey', '+52 984 100 0007', datetime(NOW(), '-50 days')),
    (8, 'Irma', 'Solís', '+52 984 100 0008', datetime(NOW(), '-50 days')),
    (9, 'Julio', 'Vega', '+52 984 100 0009', datetime(NOW(), '-50 days'));
UPDATE Users SET ADDRESS = 'Avenida 28 Norte 239', REGION = 'Agua Clara', CITY = 'Playa Caribe', STATE = 'Costa Caribe',
    COUNTRY = 'México', COUNTRY_CODE2 = 'MX', GEOFENCE_REG = 'Zona Caribe', GPS_TYPE = 'Real GPS', LAST_ONLINE = NOW(),
    CREDIT_LIMIT = 0, PANIC_BUTTON_SECURITY_CODE = '1234';
UPDATE Users SET PLAN_NAME = 'SOS Inicio' WHERE EMAIL <> '';
UPDATE Users SET PLAN_ON = 'T', HAD_GRACE_PERIOD = 'T',
    PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = strftime('%Y_%m_%d', NOW(), '+30 days') WHERE EMAIL <> '';
UPDATE Users SET BANKACCOUNTHOLDERNAME = 'Celia Prado', BANKNAME = 'Banco del Faro', ACCOUNTNUMBER = '000123456789012345',
    BIC_SWIFT_CODE = 'FAROMXMM', BANKLOCATION = 'Playa Caribe' WHERE ID = 3;
-- The virtual GPS stands where the app begins.
UPDATE Users SET VGPS_PASSWORD = '0ead2060b65992dca4769af601a1b3a35ef38cfad2c2c465bb160ea764157c5d',
    CURRENT_LAT = '20.6476', CURRENT_LON = '-87.083' WHERE ID = 6;

UPDATE Users SET ZELPAY_CUSTOMER_TOKEN = 'a11ce000000000000000000000000001', COINS = 250 WHERE ID = 1;
INSERT INTO Gateway_Customers (CUSTOMER_TOKEN, USER_ID) VALUES ('a11ce000000000000000000000000001', 1);
INSERT INTO Gateway_Cards (CARD_TOKEN, CUSTOMER_TOKEN, LAST4, TEST_AMOUNT, CONFIRMED, PAYMENT_METHOD) VALUES
    ('c0ffee00000000000000000000000001', 'a11ce000000000000000000000000001', '4242', 2.35, 'T', 'card');
-- The same card as the app keeps it, enciphered with its development keys.
INSERT INTO Cards (USER_ID, CARD) VALUES (1, '63166408169139665349492590970308114434998641205605458365273802265039163455349876701595600940063264112905166901817133483096601355375906633799423491814971007150439216608110121030784929238772760620265468775750405443963232808640954102372269653633814261787957967435796707713099158105472093647');

INSERT INTO Favourite_Places (USER_ID, ETYPE, ADDRESS, LATITUDE, LONGITUDE, ZONE, CITY, STATE, COUNTRY_CODE) VALUES
    (1, 'House', 'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX'),
    (1, 'Work', 'Calle Bahía 264', '20.6398', '-87.0748', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX');
INSERT INTO Contacts (USER_ID, MODE, PRIMARY_CONTACT, FULL_NAME, PHONE_NUMBER) VALUES
    (1, 'emergency', 'T', 'Eva Montes', '9841000005'),
    (2, 'emergency', 'T', 'Eva Montes', '9841000005'),
    (10, 'emergency', 'T', 'Ana Rivero', '9841000001'),
    (12, 'emergency', 'T', 'Ana Rivero', '9841000001'),
    (3, 'delivery', 'T', 'Bruno Salas', '9841000004');
UPDATE Users SET PANIC_ACTIVE = 'T', PANIC_BUTTON_DATE_TIME = datetime(UTC(), '-6 minutes'),
    PANIC_BUTTON_DEVICE_INFO = 'Corvo Uno, Android 14', CURRENT_LAT = '20.6432', CURRENT_LON = '-87.0801' WHERE ID = 12;

-- Vehicles: Dario's own, Celia's fleet of two, those on the map, and the one that is under way

INSERT INTO Vehicles (ID, OWNER_ID, DRIVER_ID, MAKE, MODEL, YEAR, LICENSEPLATE, COLOR, CARTYPE1, GEOFENCE_REG, PLAN_NAME,
    CURRENT_STATE, CURRENT_LAT, CURRENT_LON, CURRENT_ANGLE) VALUES
    (1, 2, 2, 'Orión', 'Sol', '2022', 'UVA-101-A', 'Azul', 'Sedan', 'Zona Caribe', 'Conductor 15%', 'F', '20.6462', '-87.0851', '90'),
    (2, 3, 4, 'Liebre', '125', '2023', 'M1B-202', 'Rojo', 'Moto', 'Zona Caribe', 'Flotilla Mensual', 'T', '20.6461', '-87.0806', '310'),
    (3, 3, 3, 'Norte', 'Carga', '2021', 'UVA-303-C', 'Blanco', 'Van', 'Zona Caribe', 'Flotilla Mensual', 'F', '20.6455', '-87.0795', '0'),
    (4, 7, 7, 'Tero', 'Luz', '2020', 'UVA-404-D', 'Gris', 'Sedan', 'Zona Caribe', 'Conductor 15%', 'T', '20.6492', '-87.0815', '45'),
    (5, 8, 8, 'Norte', 'Familia', '2022', 'UVA-505-E', 'Negro', 'Van', 'Zona Caribe', 'Conductor 15%', 'T', '20.644', '-87.0862', '180'),
    (6, 9, 9, 'Liebre', '150', '2024', 'M6F-606', 'Verde', 'Moto', 'Zona Caribe', 'Conductor 15%', 'T', '20.652', '-87.079', '270'),
    (7, 11, 11, 'Delta', 'Mar', '2023', 'UVA-707-G', 'Azul', 'Sedan', 'Zona Caribe', 'Conductor 15%', 'T', '20.6398', '-87.0748', '205');
UPDATE Vehicles SET DELIVERIES = 'T', SAVED = 'T', APPROVED = 'T', PLAN_ON = 'T',
    CURRENT_GEOFENCE = 'Zona Caribe', REGISTERED_AT = datetime(NOW(), '-45 days');
UPDATE Vehicles SET HAD_GRACE_PERIOD = 'T', PLAN_COVERAGE_EXPIRES_YYYY_MM_DD = strftime('%Y_%m_%d', NOW(), '+30 days')
WHERE PLAN_NAME = 'Flotilla Mensual';

-- Stores

INSERT INTO Businesses (ID, OWNER_ID, ONLY_ADVERTISEMENT, BUSINESS_NAME, PHONE, ADDRESS, LATITUDE, LONGITUDE,
    GEOFENCE_REG, BUSINESS_TYPE_CODE1, BUSINESS_CATEGORY_CODE1, BUSINESS_ITEM_GROUPS, PICKUP, DELIVERY, DELIVERY_BY_OWN_BUSINESS,
    PLAN_NAME, CURRENT_STATE) VALUES
    (1, 3, 'F', 'Horno Azul', '+52 984 100 0003', 'Calle Laurel 291', '20.6455', '-87.0795', 'Zona Caribe', 'food', 'bakery',
     '[Panadería][Pizzas y bebidas]', 'T', 'T', 'T', 'Tienda 12%', 'T'),
    (2, 3, 'F', 'Botica Prado', '+52 984 100 0003', 'Calle 10 Norte 227', '20.6419', '-87.0872', 'Zona Caribe', 'health', 'pharmacy',
     '[Medicinas][Cuidado]', 'T', 'T', 'F', 'Tienda 12%', 'F'),
    (3, 3, 'T', 'Clases de pan con Celia', '+52 984 100 0003', 'Calle Laurel 291', '20.6455', '-87.0795', 'Zona Caribe', 'food',
     'bakery', '', 'F', 'F', 'F', 'Anuncio Mensual', 'T');
UPDATE Businesses SET ZONE = 'Agua Clara', CITY = 'Playa Caribe', STATE = 'Costa Caribe', COUNTRY_CODE = 'MX',
    SAVED = 'T', APPROVED = 'T', PLAN_ON = 'T', REGISTERED_AT = datetime(NOW(), '-65 days');

INSERT INTO Store_Items (ID, BUSINESS_ID, BUSINESS_ITEM_GROUP, POSITION, TITLE, PRICE_WITHOUT_TAX, DESCRIPTION,
    OPTIONS_FORMULATION) VALUES
    (1, 1, 'Panadería', '1', 'Concha de vainilla', '32', 'Recién horneada, con costra de azúcar', ''),
    (2, 1, 'Panadería', '2', 'Focaccia de romero', '96', 'Con aceite de oliva y sal de mar', ''),
    (3, 1, 'Panadería', '3', 'Baguette', '38', 'De masa madre', ''),
    (4, 1, 'Panadería', '4', 'Croissant de almendra', '45', 'Relleno de crema de almendra', ''),
    (5, 1, 'Pizzas y bebidas', '1', 'Pizza Margarita', '118', 'Tomate, mozzarella y albahaca',
     '[Tamaño|Choose 1|~Mediana|Grande +40][Extras|Choose up to 3|Aceitunas +12|Champiñones +15|Doble queso +20]'),
    (6, 1, 'Pizzas y bebidas', '2', 'Pizza del mar', '143', 'Camarón, pulpo y chile suave', ''),
    (7, 1, 'Pizzas y bebidas', '3', 'Limonada', '26', 'Con menta, medio litro', ''),
    (8, 1, 'Pizzas y bebidas', '4', 'Café de olla', '28', 'Con canela y piloncillo', ''),
    (9, 2, 'Medicinas', '1', 'Jarabe para la tos', '84', 'De miel y propóleo, 120 ml', ''),
    (10, 2, 'Medicinas', '2', 'Pastillas para la garganta', '39', 'Con limón, 16 piezas', ''),
    (11, 2, 'Cuidado', '1', 'Crema de sábila', '72', 'Para después del sol', ''),
    (12, 2, 'Cuidado', '2', 'Curitas', '25', 'Resistentes al agua, 20 piezas', '');
UPDATE Store_Items SET SAVED = 'T';

INSERT INTO Favourites (USER_ID, ITEM_ID, BUSINESS_ID) VALUES (1, 5, 0), (1, 0, 1);
INSERT INTO Search_Log (RID, SEARCH_PHRASE) VALUES ('1', 'pizza'), ('2', 'pizza'), ('3', 'pan dulce'), ('4', 'farmacia');
INSERT INTO Ad_Campaigns (ID, TITLE, GEOFENCE, SECONDS, FADE_MS, TIMES, CLICK_INSTRUCTIONS, ACTIVE) VALUES
    (1, 'Pizza recién horneada', 'Zona Caribe', 6, 500, 3, '2.bakery.1.5', 'T');

-- The wallets begin with a credit; the last rows of this file bring them to their round amounts.

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD,
    PAID, WALLET_DESCRIPTION) VALUES
    ('WALLET', 'Wallet Admin Credit', 'demo-start', datetime(NOW(), '-35 days'), 'Zona Caribe', 1, 1500, 'Wallet', 'T',
     'Saldo de bienvenida');

-- The people of the south: Nora, who lives there, Omar with his car, one that is parked, and Rosa's kitchen

INSERT INTO Users (ID, FIRST_NAME, LAST_NAME, EMAIL, PASSWORD, PHONE, REFERRAL_CODE, REGISTERED_AT) VALUES
    (13, 'Nora', 'Teck', 'nora@demo.test', '1db0d4a61df6db1bb1edd0f8de52e3f16e99d99fb558b2c750b21834f80bfecb',
     '+501 610 0013', 'nora', datetime(NOW(), '-40 days')),
    (14, 'Omar', 'Chan', 'omar@demo.test', 'f035da84fbc8cad62e2207ed09ff4022cfd23e4c5a80f9e58de8691f9491dd20',
     '+501 610 0014', 'omar', datetime(NOW(), '-40 days')),
    (15, 'Rosa', 'Marín', 'rosa@demo.test', '6000d515e4e21678452261512075c686f0ec32b2e8bf0d576a792d0c0fba8daa',
     '+501 610 0015', 'rosa', datetime(NOW(), '-40 days'));
INSERT INTO Users (ID, FIRST_NAME, LAST_NAME, PHONE, REGISTERED_AT) VALUES
    (16, 'Tomás', 'Pott', '+501 610 0016', datetime(NOW(), '-40 days'));
UPDATE Users SET ADDRESS = 'Avenida Las Palmas 528', REGION = 'San Telmo', CITY = 'Puerto Sur', STATE = 'Costa Sur',
    COUNTRY = 'Belice', COUNTRY_CODE2 = 'BZ', GEOFENCE_REG = 'Costa Sur', GPS_TYPE = 'Real GPS', LAST_ONLINE = NOW(),
    PANIC_BUTTON_SECURITY_CODE = '1234' WHERE ID >= 13;
INSERT INTO Vehicles (ID, OWNER_ID, DRIVER_ID, MAKE, MODEL, YEAR, LICENSEPLATE, COLOR, CARTYPE1, GEOFENCE_REG, PLAN_NAME,
    CURRENT_STATE, CURRENT_LAT, CURRENT_LON, CURRENT_ANGLE) VALUES
    (8, 14, 14, 'Corvo', 'Brisa', '2021', 'BZ-808', 'Blanco', 'Sedan', 'Costa Sur', 'Conductor por Viaje', 'F', '20.4065', '-87.2605', '90'),
    (9, 16, 16, 'Tero', 'Luz', '2019', 'BZ-909', 'Verde', 'Sedan', 'Costa Sur', 'Conductor 15%', 'T', '20.4032', '-87.2641', '200');
UPDATE Vehicles SET DELIVERIES = 'T', SAVED = 'T', APPROVED = 'T', PLAN_ON = 'T',
    CURRENT_GEOFENCE = 'Costa Sur', REGISTERED_AT = datetime(NOW(), '-30 days') WHERE ID >= 8;
INSERT INTO Businesses (ID, OWNER_ID, BUSINESS_NAME, PHONE, ADDRESS, LATITUDE, LONGITUDE, ZONE, CITY, STATE, COUNTRY_CODE,
    GEOFENCE_REG, BUSINESS_TYPE_CODE1, BUSINESS_CATEGORY_CODE1, BUSINESS_ITEM_GROUPS, PICKUP, DELIVERY,
    PLAN_NAME, PLAN_ON, SAVED, APPROVED, CURRENT_STATE) VALUES
    (4, 15, 'Cocina Rosa', '+501 610 0015', 'Calle 16 Norte 111', '20.4065', '-87.2605', 'San Telmo', 'Puerto Sur',
     'Costa Sur', 'BZ', 'Costa Sur', 'food', 'seafood', '[Del mar]', 'T', 'T', 'Tienda por Venta', 'T', 'T', 'T', 'T');
INSERT INTO Store_Items (ID, BUSINESS_ID, BUSINESS_ITEM_GROUP, POSITION, TITLE, PRICE_WITHOUT_TAX, DESCRIPTION, SAVED) VALUES
    (13, 4, 'Del mar', '1', 'Pescado a la plancha', '14', 'Con arroz de coco', 'T'),
    (14, 4, 'Del mar', '2', 'Ceviche de caracol', '9.50', 'Con plátano frito', 'T'),
    (15, 4, 'Del mar', '3', 'Jugo de tamarindo', '2.25', 'Medio litro', 'T');

-- Ana's rides: last week, yesterday, today. Trips have the two codes of their passenger.

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, FECHO, GEOFENCE, PASSENGER_ID, DRIVER_ID,
    VEHICLE_ID, VEHICLE_TYPE, PAID, PAYMENT_METHOD, CREDIT_CARD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER,
    AMOUNT_FOR_PLATFORM, AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, TOTAL_DISTANCE_TRIP,
    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1,
    ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2,
    GEODATA, OTP, OTP2, TRIP_STARTED_BY_DRIVER, TRIP_STARTED_BY_PASSENGER, TRIP_ENDED_BY_DRIVER,
    FECHO_STARTED_BY_DRIVER, FECHO_ENDED_BY_DRIVER, PASSENGER_STARS, DRIVER_STARS) VALUES
    ('TRIP', 'Ride', 'demo-ride-1', 'demo-ride-1', datetime(NOW(), '-6 days'), 'Zona Caribe', 1, 2, 1, 'Sedan',
     'T', 'Cash', 'Cash|', 95, 78, 17, 5, 2, 4100,
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Calle Limonero 226', '20.614', '-87.075', 'Bellavista', 'Playa Caribe', 'Costa Caribe', 'MX',
     'QXZlbmlkYSAyOCBOb3J0ZSAyMzl+fnx+fjIwLjY0NzZ+fnx+fi04Ny4wODN+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWH5+fH5+Q2FsbGUgTGltb25lcm8gMjI2fn58fn4yMC42MTR+fnx+fi04Ny4wNzV+fnx+fkJlbGxhdmlzdGF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWA==',
     '100001', '100002', 'T', 'T', 'T', datetime(NOW(), '-6 days', '+4 minutes'), datetime(NOW(), '-6 days', '+19 minutes'),
     5, 5),
    ('TRIP', 'Ride', 'demo-ride-2', 'demo-ride-2', datetime(NOW(), '-1 day'), 'Zona Caribe', 1, 2, 1, 'Sedan',
     'T', 'Wallet', 'Wallet|', 118, 97.55, 20.45, 5, 2, 5300,
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Carretera Costera 58 239', '20.67', '-87.11', 'Monte Claro', 'Playa Caribe', 'Costa Caribe', 'MX',
     'QXZlbmlkYSAyOCBOb3J0ZSAyMzl+fnx+fjIwLjY0NzZ+fnx+fi04Ny4wODN+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWH5+fH5+Q2FycmV0ZXJhIENvc3RlcmEgNTggMjM5fn58fn4yMC42N35+fH5+LTg3LjExfn58fn5Nb250ZSBDbGFyb35+fH5+UGxheWEgQ2FyaWJlfn58fn5Db3N0YSBDYXJpYmV+fnx+fk1Y',
     '100001', '100002', 'T', 'T', 'T', datetime(NOW(), '-1 day', '+4 minutes'), datetime(NOW(), '-1 day', '+19 minutes'),
     4, 5),
    ('TRIP', 'Ride', 'demo-ride-3', 'demo-ride-3', datetime(NOW(), '-1 hour'), 'Zona Caribe', 1, 4, 2, 'Moto',
     'T', 'Cash', 'Cash|', 48, 35, 13, 5, 2, 1600,
     'Calle Bahía 264', '20.6398', '-87.0748', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Q2FsbGUgQmFow61hIDI2NH5+fH5+MjAuNjM5OH5+fH5+LTg3LjA3NDh+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWH5+fH5+QXZlbmlkYSAyOCBOb3J0ZSAyMzl+fnx+fjIwLjY0NzZ+fnx+fi04Ny4wODN+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWA==',
     '100001', '100002', 'T', 'T', 'T', datetime(NOW(), '-1 hour', '+4 minutes'), datetime(NOW(), '-1 hour', '+19 minutes'),
     5, 5);
INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID, FECHO)
SELECT ID, '5', 1, FECHO FROM Orders WHERE ORDER_NUMBER = 'demo-ride-2';

-- Lina is on her way and shares the ride with Ana.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, FECHO, GEOFENCE, PASSENGER_ID, VEHICLE_TYPE,
    PAYMENT_METHOD, CREDIT_CARD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, REQUEST_PRICE,
    AMOUNT_PASSENGER_PLATFORM_USAGE_FEE, AMOUNT_PROVIDER_PLATFORM_USAGE_FEE, TOTAL_DISTANCE_TRIP,
    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1,
    ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2,
    GEODATA, OTP, OTP2) VALUES
    ('TRIP', 'Ride Pending', 'demo-ride-4', 'demo-ride-4', datetime(NOW(), '-9 minutes'), 'Zona Caribe', 10, 'Sedan',
     'Cash', 'Cash|', 102, 84, 18, 102, 5, 2, 4500,
     'Calle 34 Norte 209', '20.6487', '-87.0799', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Calle Limonero 226', '20.614', '-87.075', 'Bellavista', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Q2FsbGUgMzQgTm9ydGUgMjA5fn58fn4yMC42NDg3fn58fn4tODcuMDc5OX5+fH5+QWd1YSBDbGFyYX5+fH5+UGxheWEgQ2FyaWJlfn58fn5Db3N0YSBDYXJpYmV+fnx+fk1Yfn58fn5DYWxsZSBMaW1vbmVybyAyMjZ+fnx+fjIwLjYxNH5+fH5+LTg3LjA3NX5+fH5+QmVsbGF2aXN0YX5+fH5+UGxheWEgQ2FyaWJlfn58fn5Db3N0YSBDYXJpYmV+fnx+fk1Y',
     '110001', '110002');
UPDATE Orders SET ORDER_TYPE = 'Ride in Progress', DRIVER_ID = 11, VEHICLE_ID = 7 WHERE ORDER_NUMBER = 'demo-ride-4';
UPDATE Orders SET TRIP_STARTED_BY_DRIVER = 'T', TRIP_STARTED_BY_PASSENGER = 'T',
    FECHO_STARTED_BY_DRIVER = datetime(NOW(), '-4 minutes') WHERE ORDER_NUMBER = 'demo-ride-4';
INSERT INTO Trip_Shares (TRIP_ID, SHARE_ID, SHARER_ID, FECHO)
SELECT ID, '1', 10, FECHO FROM Orders WHERE ORDER_NUMBER = 'demo-ride-4';

-- Ana's orders at Horno Azul: one in each state and one rejected

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PASSENGER_ID, DRIVER_ID, BUSINESS_ID, PAID,
    PAYMENT_METHOD, CREDIT_CARD, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PROVIDER, AMOUNT_FOR_PLATFORM, DELIVERY_CHARGE,
    DELIVERY_TYPE, PLAN_NAME,
    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1,
    ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2,
    OTP, OTP2) VALUES
    ('STORE', 'eCommerce Sale Pending', 'demo-order-1', datetime(NOW(), '-10 minutes'), 'Zona Caribe', 1, 3, 1,
     'F', 'Cash', 'Cash|', 167, 147, 20, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '310001', '310002'),
    ('STORE', 'eCommerce Sale in Progress', 'demo-order-2', datetime(NOW(), '-25 minutes'), 'Zona Caribe', 1, 3, 1,
     'T', 'Wallet', 'Wallet|', 113, 99, 14, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '320001', '320002'),
    ('STORE', 'eCommerce Delivery Pending', 'demo-order-3', datetime(NOW(), '-40 minutes'), 'Zona Caribe', 1, 3, 1,
     'F', 'Cash', 'Cash|', 145, 128, 17, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '330001', '330002'),
    ('STORE', 'eCommerce Delivery Pending', 'demo-order-4', datetime(NOW(), '-55 minutes'), 'Zona Caribe', 1, 3, 1,
     'F', 'Cash', 'Cash|', 192, 169, 23, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '340001', '340002'),
    ('STORE', 'eCommerce Pickup Pending', 'demo-order-5', datetime(NOW(), '-35 minutes'), 'Zona Caribe', 1, 3, 1,
     'T', 'Credit Card', 'Visa|4242', 64, 54, 10, 0, 1, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '350001', '350002'),
    ('STORE', 'eCommerce Sale', 'demo-order-6', datetime(NOW(), '-2 days'), 'Zona Caribe', 1, 3, 1,
     'T', 'Wallet', 'Wallet|', 176, 155, 21, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '360001', '360002'),
    ('STORE', 'eCommerce Cancelled by Business', 'demo-order-7', datetime(NOW(), '-3 days'), 'Zona Caribe', 1, 3, 1,
     'F', 'Cash', 'Cash|', 234, 206, 28, 49, 0, 'Tienda 12%',
     'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
     '370001', '370002');

-- Their receipts, as the checkout writes them
WITH sold (ORDER_NUMBER, ITEMS, COUNT, COST, TIP) AS (VALUES
    ('demo-order-1', 'Pizza Margarita~# 1~$ 118~*****:~   Tamaño~      Mediana(#=1)~', 1, 118, 0),
    ('demo-order-2', 'Concha de vainilla~# 2~$ 32~', 2, 64, 0),
    ('demo-order-3', 'Focaccia de romero~# 1~$ 96~', 1, 96, 0),
    ('demo-order-4', 'Pizza del mar~# 1~$ 143~', 1, 143, 0),
    ('demo-order-5', 'Baguette~# 1~$ 38~~Limonada~# 1~$ 26~', 2, 64, 0),
    ('demo-order-6', 'Pizza Margarita~# 1~$ 118~*****:~   Tamaño~      Mediana(#=1)~', 1, 118, 9),
    ('demo-order-7', 'Concha de vainilla~# 5~$ 32~', 5, 160, 25))
UPDATE Orders SET DELIVERY_TIP = TIP, RECEIPT_TEXT_VERSION = replace(
    ITEMS || '~~Total Items:' || COUNT || '~Total Cost:' || COST || '~~~ Delivery: $ ' || DELIVERY_CHARGE || '~ Tip: $ ' || TIP
        || '~ User Platform Usage: $ 0~ Total: $ ' || AMOUNT_TOTAL_PAID, '~', '~~ENTER~~')
FROM sold WHERE Orders.ORDER_NUMBER = sold.ORDER_NUMBER;
UPDATE Orders SET RECEIPT_BASE_VERSION = RECEIPT_TEXT_VERSION WHERE KIND = 'STORE';

-- Bruno is on his way with the fourth: accepting the trip moves the order.
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, TEMPORARY_TRANSACTION_CODE, FECHO, GEOFENCE, PASSENGER_ID,
    OWN_DRIVER_ID, BUSINESS_ID, ORDER_ID_FOR_BUSINESS, VEHICLE_TYPE, PAYMENT_METHOD, CREDIT_CARD, TOTAL_DISTANCE_TRIP,
    ADR1, LAT1, LON1, ZON1, CIT1, STA1, COU1,
    ADR2, LAT2, LON2, ZON2, CIT2, STA2, COU2,
    GEODATA)
SELECT 'TRIP', 'Ride Pending', 'demo-delivery', 'demo-delivery', datetime(NOW(), '-12 minutes'), 'Zona Caribe', 3,
    4, 1, ID, 'Moto', 'Cash', 'Cash|', 690,
    'Calle Laurel 291', '20.6455', '-87.0795', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
    'Avenida 28 Norte 239', '20.6476', '-87.083', 'Agua Clara', 'Playa Caribe', 'Costa Caribe', 'MX',
    'Q2FsbGUgTGF1cmVsIDI5MX5+fH5+MjAuNjQ1NX5+fH5+LTg3LjA3OTV+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWH5+fH5+QXZlbmlkYSAyOCBOb3J0ZSAyMzl+fnx+fjIwLjY0NzZ+fnx+fi04Ny4wODN+fnx+fkFndWEgQ2xhcmF+fnx+flBsYXlhIENhcmliZX5+fH5+Q29zdGEgQ2FyaWJlfn58fn5NWA=='
FROM Orders WHERE ORDER_NUMBER = 'demo-order-4';
UPDATE Orders SET ORDER_TYPE = 'Ride in Progress', DRIVER_ID = 4, VEHICLE_ID = 2 WHERE ORDER_NUMBER = 'demo-delivery';
UPDATE Orders SET TRIP_STARTED_BY_DRIVER = 'T', TRIP_STARTED_BY_PASSENGER = 'T',
    FECHO_STARTED_BY_DRIVER = datetime(NOW(), '-4 minutes') WHERE ORDER_NUMBER = 'demo-delivery';

-- Raffles and events

INSERT INTO Raffles (ID, EVENT_TYPE, TITLE, DESCR, COSTO, DRAW_AT, PRECIO_BOLETO, TIPO_SORTEO, NBOLETOS, TIEMPO_CIERRE_MINS,
    GEOFENCE, SORTEO_URL, PREMIO, PREMIO_MAYOR, PREMIO_SECUNDARIO, PREMIO_TERCIARIO, N_PREMIOS_MAYOR, N_PREMIOS_SECUNDARIO,
    N_PREMIOS_TERCIARIOS, FINALIZED, WINNING_TICKET_NUMBERS_PREMIO_MAYOR, WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO,
    WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO, REFERRAL_TICKETS) VALUES
    (1, 0, 'Bicicleta de playa', 'Una bicicleta con canasta y luces.', '25', datetime(NOW(), '+7 days'), 25,
     'Bingo Digital', 3, 30, 'Zona Caribe', '', 'Bicicleta', '', '', '', 0, 0, 0, 'F', '', '', '', 1),
    (2, 1, 'Noche de luces', 'Música en el muelle, con sorteo de premios.', '40', datetime(NOW(), '+12 days'), 40,
     'Tombola en Vivo - ganador garantizado', 2, 60, 'Zona Caribe', 'https://example.com/noche', '',
     'Fin de semana para dos', 'Cena para dos', 'Entradas de cine', 1, 2, 3, 'F', '', '', '', 0),
    (3, 2, 'Tarde de regalos', 'Regalos para quienes nos visiten en la plaza.', '', datetime(NOW(), '+4 days'), 0,
     'Regalos Gratuitos Promocionales', 2, 0, 'Zona Caribe', 'https://example.com/regalos', 'Regalos sorpresa',
     '', '', '', 0, 0, 0, 'F', '', '', '', 0),
    (4, 3, 'Entrega de premios', 'Conoce a los ganadores del mes.', '', datetime(NOW(), '+9 days'), 0,
     'Regalos Gratuitos Promocionales', 2, 0, 'Zona Caribe', 'https://example.com/premios', '',
     '', '', '', 0, 0, 0, 'F', '', '', '', 0),
    (5, 0, 'Tableta de dibujo', 'Con lápiz y funda.', '20', datetime(NOW(), '+1 day'), 20,
     'Bingo Digital', 2, 30, 'Zona Caribe', '', 'Tableta de dibujo', '', '', '', 0, 0, 0, 'F', '', '', '', 0),
    (6, 0, 'Televisión de 50 pulgadas', 'Con barra de sonido y entrega en casa.', '30', datetime(NOW(), '+1 day'), 30,
     'Basado en los ultimos digitos de la loteria', 3, 60, 'Zona Caribe', 'https://example.com/television', 'Televisión',
     '', '', '', 0, 0, 0, 'F', '', '', '', 0),
    (7, 1, 'Noche de estrellas', 'Música bajo las palmeras, con sorteo en el intermedio.', '35', datetime(NOW(), '+1 day'), 35,
     'Bingo Digital', 2, 30, 'Zona Caribe', '', '', 'Bicicleta de montaña', 'Cena para dos', 'Entradas de cine', 1, 2, 3,
     'F', '', '', '', 0),
    (8, 2, 'Fiesta de la plaza', 'Juegos y regalos para toda la familia.', '', datetime(NOW(), '+1 day'), 0,
     'Regalos Gratuitos Promocionales', 2, 0, 'Zona Caribe', 'https://example.com/plaza', 'Regalos sorpresa',
     '', '', '', 0, 0, 0, 'F', '', '', '', 0),
    (9, 3, 'Ganadores del verano', 'Entregamos los premios de la temporada.', '', datetime(NOW(), '+1 day'), 0,
     'Regalos Gratuitos Promocionales', 2, 0, 'Zona Caribe', 'https://example.com/verano', '',
     '', '', '', 0, 0, 0, 'F', '', '', '', 0);

INSERT INTO Raffles (ID, EVENT_TYPE, TITLE, DESCR, COSTO, DRAW_AT, PRECIO_BOLETO, TIPO_SORTEO, NBOLETOS, TIEMPO_CIERRE_MINS,
    GEOFENCE, PREMIO) VALUES
    (10, 0, 'Cena en el puerto', 'Para dos, con postre.', '3', datetime(NOW(), '+8 days'), 3, 'Bingo Digital', 3, 30, 'Costa Sur',
     'Cena para dos');

INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, AMOUNT_FOR_PLATFORM,
    PAYMENT_METHOD, CREDIT_CARD, PAID, WALLET_DESCRIPTION) VALUES
    ('WALLET', 'Wallet Debit - Purchase Ticket', 'demo-ticket-1', datetime(NOW(), '-1 day'), 'Zona Caribe', 1, 25, 25,
     'Wallet', 'Wallet|', 'T', 'Sorteo [Bicicleta de playa] Boleto [042] Id [1]'),
    ('WALLET', 'Wallet Debit - Purchase Ticket', 'demo-ticket-2', datetime(NOW(), '-1 day'), 'Zona Caribe', 1, 25, 25,
     'Wallet', 'Wallet|', 'T', 'Sorteo [Bicicleta de playa] Boleto [117] Id [1]');
-- The numbers as the app keeps them, enciphered with its development keys.
INSERT INTO Tickets (EVENT_ID, BOLETO_BASE_10, USER_ID, PRICE, ORDER_ID, BOLETO_ENCIPHERED) VALUES
    (1, 42, 1, 25, (SELECT ID FROM Orders WHERE ORDER_NUMBER = 'demo-ticket-1'),
     '171917708740732621098922202174290107552148332575704439020770196123993134763682294966434786166272235534069'),
    (1, 117, 1, 25, (SELECT ID FROM Orders WHERE ORDER_NUMBER = 'demo-ticket-2'),
     '056700606573192180794550577307582614162315420776949279317826865256526156519765748374736399414886405662095');

-- Tickets given as prizes. The last five raffles and events are over; some of these tickets have won there.
INSERT INTO Tickets (EVENT_TYPE, EVENT_ID, BOLETO_BASE_10, USER_ID) VALUES
    (0, 5, 7, 5), (0, 5, 31, 1), (0, 6, 318, 2), (1, 7, 17, 1), (1, 7, 4, 5), (1, 7, 62, 10), (1, 7, 8, 3), (1, 2, 38, 1);
UPDATE Raffles SET FINALIZED = 'T', DRAW_AT = strftime('%Y-%m-%d 20:00:00', NOW(), printf('-%d days', ID * 6 - 21))
WHERE ID BETWEEN 5 AND 9;
UPDATE Raffles SET WINNING_TICKET_NUMBER = '07' WHERE ID = 5;
UPDATE Raffles SET WINNING_TICKET_NUMBER = '318' WHERE ID = 6;
UPDATE Raffles SET WINNING_TICKET_NUMBERS_PREMIO_MAYOR = '17', WINNING_TICKET_NUMBERS_PREMIO_SECUNDARIO = '04,62',
    WINNING_TICKET_NUMBERS_PREMIO_TERCIARIO = '08,33,90' WHERE ID = 7;

-- Prizes for the goals of earlier periods
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD,
    CREDIT_CARD, PAID, RECEIPT_BASE_VERSION)
SELECT 'WALLET', 'Wallet Admin Credit', 'PRIZE-' || GOAL || strftime('-%Y-%m-%d', NOW(), FIRST_DAY),
    datetime(NOW(), FIRST_DAY, '+12 days'), 'Zona Caribe', USER_ID, PRIZE, 'Wallet', 'Wallet|', 'T',
    'Goal reached: ' || NAME
FROM (SELECT 1 AS USER_ID, 'referrals' AS GOAL, '-75 days' AS FIRST_DAY, 50 AS PRIZE, 'Referrals' AS NAME
      UNION ALL SELECT 1, 'referrals', '-45 days', 50, 'Referrals'
      UNION ALL SELECT 2, 'trips', '-30 days', 200, 'Trips Offered');

INSERT INTO Gift_Cards (PIN, AMOUNT, GEOFENCE, EXPIRES) VALUES
    ('GIFT-100', 100, 'Zona Caribe', strftime('%Y-%m-%d', NOW(), '+1 year')),
    ('GIFT-10S', 10, 'Costa Sur', strftime('%Y-%m-%d', NOW(), '+1 year')),
    ('GIFT-OLD', 50, 'Zona Caribe', strftime('%Y-%m-%d', NOW(), '-1 day'));

-- Credits that bring every wallet to its amount

WITH goal (USER_ID, BALANCE) AS (
    VALUES (1, 2000), (2, 500), (3, 1000), (4, 300), (5, 50), (7, 200), (8, 200), (9, 200), (10, 300), (11, 250), (12, 100),
           (13, 150), (14, 40), (15, 80), (16, 20))
INSERT INTO Orders (KIND, ORDER_TYPE, ORDER_NUMBER, FECHO, GEOFENCE, PASSENGER_ID, AMOUNT_TOTAL_PAID, PAYMENT_METHOD,
    PAID, WALLET_DESCRIPTION)
SELECT 'WALLET', 'Wallet Admin Credit', 'demo-credit', datetime(NOW(), '-30 minutes'), GEOFENCE_REG, USER_ID,
    BALANCE - WALLET_BALANCE, 'Wallet', 'T', 'Saldo de la plataforma'
FROM goal JOIN Wallets USING (USER_ID) JOIN Users u ON u.ID = USER_ID;
